import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  model,
  type OnInit,
  viewChild,
} from '@angular/core';
import { AppSetDocumentAttendu } from '@app/core/app/app.actions';
import { AppState } from '@app/core/app/app.state';
import { type Pack, type PieceJointe } from '@app/core/juridique';
import { alleger, getRefus, isAccepte, REFUSE, TYPES_ACCEPTES } from '@app/core/documents/upload.service';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { LexivoDirective, TradComponent, TranslatePipe } from '../../texte';
import { isFormulaireAOuvrir } from '../documents/a-signer.directive';

/** Collects supporting documents. One that would be refused stays in the list, with the reason, until it is removed. */
@Component({
  selector: 'app-file-upload',
  imports: [LexivoDirective, TradComponent, TranslatePipe],
  templateUrl: './file-upload.component.html',
  styleUrl: './file-upload.component.css',
  host: {
    '(dragover)': '$event.preventDefault()',
    '(drop)': 'deposer($event)',
    // Some browsers don't say that the choice was given up: who presses anything is back on the page.
    '(document:pointerdown)': 'oublier()',
  },
})
export class FileUploadComponent implements OnInit {
  private readonly store = inject(Store);

  /** The documents of which one is enough. */
  readonly pack = input<Pack>();
  readonly fichiers = model<readonly File[]>([]);
  /** An advisor, who attaches nothing in the saver's place. */
  readonly isCloneur = input(false);
  /** They are on their way: none is added or removed. */
  readonly pending = input(false);
  protected readonly isFerme = computed(() => this.isCloneur() || this.pending());
  /** Adding one is what the page asks for next. */
  readonly isAttendu = input(false);
  readonly displayButtonSend = input(true);
  /** Of the names of the documents, among the headings of the page. */
  readonly niveau = input(3);

  private readonly bouton = viewChild<ElementRef<HTMLElement>>('bouton');
  private readonly raisons = viewChild<ElementRef<HTMLElement>>('raisons');
  protected readonly icon = environment.path.icon;
  /** So asked, an iPhone gives its photos as JPEG. */
  protected readonly types = TYPES_ACCEPTES.join();
  protected readonly refus = computed(() => getRefus(this.fichiers()));
  protected readonly sansRaison = REFUSE;
  protected readonly isAccepte = isAccepte;
  protected readonly isFormulaireAOuvrir = isFormulaireAOuvrir;

  /** The phone has ended the page while its camera was open, and the photo with it. */
  protected isPhotoPerdue = false;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.oublier());
    // One may be refused once it was sent: by then the saver is elsewhere on the page.
    afterRenderEffect(() => {
      if (this.refus().length) this.raisons()?.nativeElement.scrollIntoView({ block: 'center' });
    });
  }

  ngOnInit() {
    this.isPhotoPerdue = this.isDemande();
    this.oublier();
  }

  private readonly getCle = () => this.pack()?.id ?? '';
  /** The device was asked for one of these documents, and has given none. */
  private readonly isDemande = () => this.store.selectSnapshot(AppState.documentAttendu) === this.getCle();

  protected choisir(champ: HTMLInputElement) {
    this.store.dispatch(new AppSetDocumentAttendu(this.getCle()));
    champ.click();
  }

  protected oublier() {
    if (this.isDemande()) this.store.dispatch(new AppSetDocumentAttendu());
  }

  /** The name of a document, which is heard with the button. */
  protected readonly idPiece = ({ id }: PieceJointe) => `piece-${this.pack()?.id}-${id}`;

  protected onFileChange(champ: HTMLInputElement) {
    this.ajouter(champ.files);
    // The browser says nothing when the same file is picked again, unless the field is empty.
    champ.value = '';
    this.oublier();
  }

  /** The browser would open it. */
  protected deposer(event: DragEvent) {
    event.preventDefault();
    if (this.displayButtonSend() && !this.isFerme()) this.ajouter(event.dataTransfer?.files);
  }

  private ajouter(choisis?: FileList | null) {
    if (!choisis?.length) return;
    for (const fichier of choisis) alleger(fichier).catch(() => undefined);
    this.fichiers.update((fichiers) => [...fichiers, ...choisis]);
  }

  protected deleteFile(index: number) {
    this.fichiers.update((fichiers) => fichiers.filter((_, i) => i !== index));
    // The button that had the focus is gone.
    this.bouton()?.nativeElement.focus({ preventScroll: true });
  }
}
