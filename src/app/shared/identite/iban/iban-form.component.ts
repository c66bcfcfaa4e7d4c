import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  type OnInit,
  output,
  signal,
  viewChildren,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NonNullableFormBuilder, ReactiveFormsModule, Validators } from '@angular/forms';
import { apresPression } from '@app/core/app/en-place';
import { getEchec } from '@app/core/envoi';
import { direNonParti } from '@app/core/envoi/non-parti';
import { type CompteBancaire } from '@app/core/individu/iban.service';
import {
  type BaseJuridique,
  getPacksEnLigne,
  JuridiqueState,
  type PieceJointe,
  ReferentielRequest,
} from '@app/core/juridique';
import { isAccepte, type PiecesDePack } from '@app/core/documents/upload.service';
import { LETTRE_PAR_LETTRE, transformInputToUpperCase } from '../../champs/capitales';
import { enMinuscule } from '@app/core/utils/format';
import { grouperIban, isIban, lireBic, lireIban } from '@app/core/utils/iban';
import { Store } from '@ngxs/store';
import { finalize, type Observable } from 'rxjs';
import { TelephoneComponent } from '../../messages/telephone.component';
import { LexivoDirective, TradComponent, TranslatePipe } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { FileUploadComponent } from '../../champs/upload/file-upload.component';

/** An account as it was typed, with what was chosen for each pack. */
export interface CompteSaisi extends CompteBancaire {
  choisis?: Record<string, readonly File[]>;
}

/** An account as it was typed, and what proves that it is the saver's. */
export interface SaisieIban extends CompteSaisi {
  pieces: PiecesDePack[];
  base?: BaseJuridique;
}

const REFUSE = 'ui.component.iban_change.erreur_iban';

/** Why the check of an account failed, as a translation key, unless that is what failed it. */
const expliquer = (failure: unknown) => {
  if (typeof failure === 'string') return failure;
  return getEchec(failure, [406]) === 'refus' ? REFUSE : 'ui.page.error.generic';
};

/** The fields of a bank account, with its supporting documents. */
@Component({
  selector: 'app-iban-form',
  providers: [LETTRE_PAR_LETTRE],
  imports: [FileUploadComponent, LexivoDirective, ReactiveFormsModule, TelephoneComponent, TradComponent],
  templateUrl: './iban-form.component.html',
  styles: `
    /* A French IBAN is seen whole on a phone. */
    #iban {
      padding-inline: 8px;
      font-size: clamp(0.8125rem, 3.8vw, 1rem);
    }
    /* Some phones zoom into a field that has smaller letters. */
    #iban:focus {
      font-size: 1rem;
      word-spacing: -0.1em;
    }
  `,
})
export class IbanFormComponent<R> implements OnInit {
  private readonly store = inject(Store);
  private readonly destroyRef = inject(DestroyRef);
  private readonly injector = inject(Injector);
  private readonly format = inject(FormatPipe);
  private readonly translate = inject(TranslatePipe);
  private readonly champs = viewChildren<FileUploadComponent, ElementRef<HTMLElement>>(FileUploadComponent, {
    read: ElementRef,
  });

  /** The account that the saver starts from. */
  readonly compte = input<CompteSaisi>();
  readonly fichierObligatoire = input(false);
  /** What its documents are needed for, as a translation key. */
  readonly pourquoi = input('');
  /** It is on record already, as it was typed. */
  readonly isInchange = input((_: CompteBancaire): boolean => false);
  /** Has it checked. Fails with the key of the reason, or as the check does. */
  readonly verifier = input.required<(saisie: SaisieIban) => Observable<R>>();
  readonly verifie = output<R>();
  protected readonly pending = signal(false);
  /** Why the last attempt failed, as a translation key, until the saver mends it. */
  protected readonly erreur = signal('');

  protected readonly form = inject(NonNullableFormBuilder).group({
    iban: ['', [Validators.required, ({ value }) => (isIban(value) ? null : { iban: true })]],
    bic: ['', Validators.required],
  });
  protected readonly base = this.store.selectSignal(
    JuridiqueState.getReferentielByCodeSousMotif('MIV_GED_MAJREF_IBAN'),
  );
  protected readonly packs = computed(() => getPacksEnLigne(this.base()?.listePacks));
  protected readonly hasPieces = computed(() => this.packs().length > 0 || this.liste() !== 'lue');
  protected readonly liste = signal<'attente' | 'echec' | 'lue'>('attente');
  /** There is no place for a document that is needed, also while the list is asked for again. */
  protected readonly isImpossible = linkedSignal<boolean, boolean>({
    source: () => this.liste() === 'attente',
    computation: (isAttendue, avant) =>
      this.fichierObligatoire() && !this.packs().length && (!isAttendue || !!avant?.value),
  });
  protected readonly choisis = linkedSignal(() => this.compte()?.choisis ?? {});
  private readonly fichiers = computed(() => Object.values(this.choisis()).flat());
  /** The back end does not know the two together. */
  protected readonly isRefuse = computed(() => this.erreur() === REFUSE);
  /** Of the first pack that nothing answers yet. */
  private readonly attendu = computed(() => this.packs().findIndex(({ id }) => !this.choisis()[id]?.length));
  private readonly isComplet = computed(() => this.packs().length > 0 && this.attendu() < 0);
  protected readonly isProuve = computed(
    () => this.fichiers().every(isAccepte) && (!this.fichierObligatoire() || this.isComplet()),
  );

  constructor() {
    direNonParti(this.pending);
    this.form.valueChanges.pipe(takeUntilDestroyed()).subscribe((value) => transformInputToUpperCase(value, this.form));
    this.loadBase();
  }

  ngOnInit() {
    const { iban = '', bic = '' } = this.compte() ?? {};
    this.form.patchValue({ iban, bic });
    this.grouper();
  }

  protected readonly isIbanQuitte = signal(false);
  /** By its check digits once the saver has left the field, or as the back end sees it. */
  protected isIbanFaux() {
    const { iban } = this.form.controls;
    return (this.isIbanQuitte() && !!iban.value && iban.invalid) || this.isRefuse();
  }

  /** Why it is wrong, as a translation key. */
  protected getErreurIban(): string {
    if (this.erreur()) return this.erreur();
    const isSansLettres = /^\d/.test(lireIban(this.form.controls.iban.value));
    return `ui.component.iban_change.${isSansLettres ? 'iban_sans_lettres' : 'iban_faux'}`;
  }

  protected quitterIban() {
    this.grouper();
    apresPression(() => this.isIbanQuitte.set(true));
  }

  private grouper() {
    const { iban } = this.form.controls;
    iban.setValue(grouperIban(lireIban(iban.value)));
  }

  private lire(): CompteBancaire {
    const { iban, bic } = this.form.getRawValue();
    return { iban: lireIban(iban), bic: lireBic(bic) };
  }

  /** "relevé d'identité bancaire et carte d'identité, passeport ou titre de séjour" */
  protected nommerPapiers(): string | null {
    const nommer = ({ code }: PieceJointe) => {
      const autre = this.translate.transform('quor-core:base-juridique#piecesJustif.autre');
      return enMinuscule(
        this.translate.transform(`quor-core:base-juridique#piecesJustif.name.${code}`, { defaultValue: autre }),
      );
    };
    const papiers = this.packs().map(({ listePiecesJointes }) =>
      this.format.transform(listePiecesJointes.map(nommer), 'ou'),
    );
    return this.format.transform(papiers, 'et');
  }

  /** The reason why the saver can't go on yet. */
  protected raison(): string {
    const { iban, bic } = this.form.controls;
    const manque =
      (iban.invalid && 'iban') ||
      (bic.invalid && 'bic') ||
      (this.isInchange()(this.lire()) && 'enregistre') ||
      (!this.isProuve() && (this.fichiers().every(isAccepte) ? 'document' : 'document_refuse'));
    return manque ? `ui.component.iban_change.raison.${manque}` : '';
  }

  /** What proves an account that is only paid to can follow later. */
  protected getManque(): string {
    return this.fichierObligatoire() || this.attendu() < 0 ? '' : 'ui.component.iban_change.plus_tard';
  }

  protected loadBase(reload = false) {
    this.liste.set('attente');
    this.store
      .dispatch(new ReferentielRequest(reload))
      .subscribe({ complete: () => this.liste.set('lue'), error: () => this.liste.set('echec') });
  }

  /** What is still to be chosen comes into sight; a refused file stays there. */
  protected choose(idPack: string, fichiers: readonly File[]) {
    this.choisis.update((choisis) => ({ ...choisis, [idPack]: fichiers }));
    if (!fichiers.every(isAccepte)) return;
    const montrer = () => this.champs()[this.attendu()]?.nativeElement.scrollIntoView({ block: 'nearest' });
    afterNextRender(montrer, { injector: this.injector });
  }

  protected validate() {
    if (this.raison() || this.pending()) return;
    const base = this.base();
    const choisis = this.choisis();
    const pieces = this.packs().map((pack) => ({ pack, file: choisis[pack.id] ?? [] }));
    this.pending.set(true);
    this.erreur.set('');
    this.verifier()({ ...this.lire(), choisis, pieces, base })
      .pipe(
        finalize(() => this.pending.set(false)),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe({
        next: (verifie) => this.verifie.emit(verifie),
        error: (failure: unknown) => this.erreur.set(expliquer(failure)),
      });
  }
}
