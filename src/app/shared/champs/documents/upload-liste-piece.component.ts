import { afterNextRender, Component, computed, inject, Injector, input, model, output } from '@angular/core';
import { type Pack } from '@app/core/juridique';
import { isAccepte, type PiecesDePack } from '@app/core/documents/upload.service';
import { transformDateToIso } from '@app/core/utils/dates';
import { ChampDateDirective } from '../champ-date.directive';
import { dateValiditePiece } from '../date-validators';
import { JourLuComponent } from '../jour-lu.component';
import { TradComponent } from '../../texte';
import { FileUploadComponent } from '../upload/file-upload.component';
import { ProgressionEnvoiComponent } from '../upload/progression-envoi.component';

export interface EnvoiJustif {
  /** Of the identity document, where it is asked for. */
  dateValidite: string | null;
  /** The saver's documents for each pack, in their order. */
  pieces: PiecesDePack[];
}

/** The saver's documents, by the pack for which they were chosen. */
export type Choisis = Readonly<Record<string, readonly File[]>>;

const AUCUN: readonly File[] = [];
let listes = 0;

/** Collects every supporting document that a request needs, one at least for each pack. The screen sends them. */
@Component({
  selector: 'app-upload-liste-piece',
  imports: [ChampDateDirective, FileUploadComponent, JourLuComponent, ProgressionEnvoiComponent, TradComponent],
  templateUrl: './upload-liste-piece.component.html',
})
export class UploadListePieceComponent {
  private readonly injector = inject(Injector);

  readonly packs = input<readonly Pack[]>([]);
  /** Right below the title of the page, unless it says otherwise. */
  readonly niveau = input(2);
  readonly typeDS = input<string>();
  readonly displayBoutonJustif = input(true);
  /** The screen may send with its own button: it reads `isValid` and calls `envoi`. */
  readonly displayBoutonEnvoi = input(true);
  readonly isCloneur = input(false);
  readonly globalComment = input<string>();
  readonly uploadPending = input(false);
  readonly envoiJustif = output<EnvoiJustif>();

  /** A page that keeps them finds them again: `[(choisis)]`. */
  readonly choisis = model<Choisis>({});
  readonly dateValidite = model('');
  protected getFichiers = (pack: Pack) => this.choisis()[cleOf(pack)] ?? AUCUN;
  private readonly fichiers = computed(() => this.packs().flatMap(this.getFichiers));
  /** A page may show several lists. */
  protected readonly champ = `dateValidite-${listes++}`;
  protected readonly dateValiditeRequired = computed(() => this.typeDS() === 'DSI-DEMANDE-WEB-OFAC');
  protected readonly isDateValid = computed(
    () => !this.dateValiditeRequired() || !dateValiditePiece({ value: this.dateValidite() }),
  );
  readonly hasFiles = computed(() => this.fichiers().length > 0);
  /** No chosen file would be refused; some may still be missing. */
  readonly isAccepte = computed(() => this.fichiers().every(isAccepte));
  /** The first that nothing answers yet. */
  protected readonly attendu = computed(() => this.packs().find((pack) => !this.getFichiers(pack).length));
  private readonly isComplet = computed(() => !this.attendu());
  readonly isValid = computed(() => this.isDateValid() && this.isComplet() && this.isAccepte());

  /** Why they can't be sent yet, as a translation key. */
  readonly raison = computed(() => {
    if (this.isCloneur()) return 'ui.component.envoi.conseiller';
    if (!this.isAccepte()) return 'ui.component.envoi_papiers.refuses';
    if (!this.isComplet()) return 'ui.component.envoi_papiers.manquants';
    if (this.isDateValid()) return '';
    return `ui.component.upload.${this.dateValidite() ? 'date_refusee' : 'date_manquante'}`;
  });

  /** The next document that is missing, or the button that sends them all, comes into sight; a refused file stays there. */
  protected choose(pack: Pack, fichiers: readonly File[]) {
    this.choisis.update((choisis) => ({ ...choisis, [cleOf(pack)]: fichiers }));
    if (!fichiers.length || !fichiers.every(isAccepte)) return;
    const montrer = () => document.querySelector('main [data-suite]')?.scrollIntoView({ block: 'nearest' });
    afterNextRender(montrer, { injector: this.injector });
  }

  protected validate(event: Event) {
    event.preventDefault();
    if (!this.raison() && !this.uploadPending()) this.envoi();
  }

  envoi() {
    this.envoiJustif.emit({
      dateValidite: this.dateValiditeRequired() ? transformDateToIso(this.dateValidite()) : null,
      pieces: this.packs().map((pack) => ({ pack, file: this.getFichiers(pack) })),
    });
  }
}

/** One that asks for other documents is another pack; the same one may be loaded anew meanwhile. */
const cleOf = (pack: Pack) => JSON.stringify(pack);
