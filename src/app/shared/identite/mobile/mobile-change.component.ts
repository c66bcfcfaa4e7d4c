import { Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { donnerFocus } from '@app/core/app/focus';
import { Envois } from '@app/core/envoi';
import { GetPaysRequest, PaysState } from '@app/core/parametre/pays.state';
import { Store } from '@ngxs/store';
import { listePays } from '../../champs/liste-pays';
import { Dialogs } from '../../dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '../../dialog/validation-dialog.component';
import { InconnusComponent } from '../../messages/inconnus.component';
import { TelephoneComponent } from '../../messages/telephone.component';
import { SaisieCoordonneeComponent } from '../saisie-coordonnee.component';
import { LexivoDirective, TradComponent } from '../../texte';
import { getSaisie, isFrancais } from './numero';
import { lireCoordonnee } from '@app/core/individu';
import { lireVisible } from '@app/core/utils/chiffres';
import { finalize, timeout } from 'rxjs';
import { IndividuProvider } from '@app/core/individu/individu.provider';

const SANS_NUMERO: Validation = {
  title: 'onboarding#phone.modal.titre',
  text: 'onboarding#phone.modal.texte',
  confirm: 'onboarding#phone.modal.continuer',
};

/** Milliseconds after which the list of countries is given up. */
const LECTURE = 10_000;

/** A number with the prefix of its country. */
const ENTIER = /^\s*(\+|00)/;

/** Gives or changes the mobile number. A new one then waits for its code. */
@Component({
  selector: 'app-mobile-change',
  imports: [InconnusComponent, LexivoDirective, SaisieCoordonneeComponent, TelephoneComponent, TradComponent],
  templateUrl: './mobile-change.component.html',
})
export class MobileChangeComponent {
  private readonly store = inject(Store);
  private readonly individu = inject(IndividuProvider);
  private readonly envois = inject(Envois);
  private readonly dialogs = inject(Dialogs);

  /** The number held, and its prefix with "+". */
  readonly originalNumberInfos = input.required<{ indicatifTelPortable: string; telPortable?: string }>();
  /** On the first visit the number held can be given again, to be confirmed, or none at all. */
  readonly onboarding = input(false);
  /** The number is saved, and the saver's record says whether a code has to confirm it. */
  readonly success = output();
  readonly skip = output();

  private readonly pays = listePays();
  private readonly listePays = this.store.selectSignal(PaysState.listPays);
  private readonly isSansPays = computed(() => !this.listePays().length);
  private readonly isPaysRepondu = signal(false);
  protected readonly isPaysAttendu = computed(() => this.isSansPays() && !this.isPaysRepondu());
  protected readonly isPaysInconnu = computed(() => this.isSansPays() && this.isPaysRepondu());
  protected readonly indicatifs = computed(() =>
    this.pays().map(({ codeIso3, indicatifTelephone, nom }) => ({ codeIso3, value: `+${indicatifTelephone}`, nom })),
  );
  /** The number held, as it is typed. The record is read anew with each try: what the saver has typed since stays. */
  private readonly connu = computed(
    () => {
      const { indicatifTelPortable: indicatif, telPortable } = this.originalNumberInfos();
      return { indicatif, saisie: getSaisie(indicatif, telPortable) };
    },
    { equal: (a, b) => a.indicatif === b.indicatif && a.saisie === b.saisie },
  );
  /** Stands first in the list: the prefix of the number held, or of one that was pasted. */
  protected readonly indicatifActuel = linkedSignal(() => this.connu().indicatif);
  protected readonly nomActuel = computed(() => {
    const indicatif = this.indicatifActuel();
    const [pays, autre] = this.indicatifs().filter(({ value }) => value === indicatif);
    return pays && !autre ? `${pays.nom} (${indicatif})` : indicatif;
  });
  protected readonly isMobileObligatoire = !!this.individu.individu?.individuProfilDto.flagTelPortableObligatoire;
  protected readonly userPrefix = linkedSignal(() => this.connu().indicatif);
  /** A confirmed number makes room for another one. Any other is sent again, to get its code. */
  private readonly proposee = computed(() => (this.isConfirme() ? '' : this.connu().saisie));
  protected readonly phone = linkedSignal(() => this.proposee());
  /** A number on record gets codes until another one takes its place. */
  private readonly isTenu = !!this.individu.individu?.individuProfilDto.telPortable;
  protected readonly canSkip = computed(
    () => this.onboarding() && !this.isMobileObligatoire && !this.isTenu && !this.phone().trim(),
  );
  protected readonly pending = signal(false);
  protected readonly error = signal<string | undefined>(undefined);

  constructor() {
    this.loadPays();
  }

  /** Who has waited for the list chooses in it next. */
  protected loadPays(suite?: HTMLElement) {
    const { activeElement } = document;
    this.error.set(undefined);
    this.store
      .dispatch(new GetPaysRequest())
      .pipe(
        timeout(LECTURE),
        finalize(() => {
          this.isPaysRepondu.set(true);
          if (!this.isSansPays() && document.activeElement === activeElement) donnerFocus(suite);
        }),
      )
      .subscribe({ error: () => undefined });
  }

  protected choisirPays(indicatif: string) {
    this.error.set(undefined);
    this.userPrefix.set(indicatif);
  }

  protected async taper(texte: string) {
    const saisie = lireVisible(texte);
    this.error.set(undefined);
    this.phone.set(saisie);
    if (!ENTIER.test(saisie)) return;
    // A whole number, mostly pasted: its country is known.
    const numero = await this.lire().catch(() => undefined);
    const [indicatif] = this.indicatifs()
      .map(({ value }) => value)
      .filter((value) => numero?.startsWith(value))
      .sort((a, b) => b.length - a.length);
    if (!indicatif || this.phone() !== saisie) return;
    this.montrer(indicatif, getSaisie(indicatif, numero));
  }

  private montrer(indicatif: string, saisie: string) {
    this.indicatifActuel.set(indicatif);
    this.userPrefix.set(indicatif);
    this.phone.set(saisie);
  }

  private isConfirme() {
    return !this.onboarding() && lireCoordonnee(this.individu.individu, 'mobile').isConfirme;
  }

  private isConnu() {
    const { indicatif, saisie } = this.connu();
    return this.userPrefix() === indicatif && this.phone() === saisie;
  }

  /** The number in full. The one on record is taken as it is. */
  private async lire(): Promise<string | undefined> {
    const { lireNumero } = await import('./lire-numero');
    return (
      lireNumero(this.userPrefix(), this.phone()) ??
      (this.isConnu() ? this.originalNumberInfos().telPortable : undefined)
    );
  }

  protected async validate() {
    if (this.pending() || this.isPaysAttendu()) return;
    if (this.canSkip()) {
      if (await this.dialogs.open(ValidationDialogComponent, { data: SANS_NUMERO })) this.skip.emit();
      return;
    }
    if (this.isTenu && !this.phone().trim()) {
      this.montrer(this.connu().indicatif, this.proposee());
      return this.error.set('onboarding#phone.vide');
    }
    // Nobody could choose its country: it would be that of somebody else in France.
    if (this.isPaysInconnu() && !this.isConnu() && !ENTIER.test(this.phone()))
      return this.error.set('onboarding#phone.indicatif_manque');
    this.pending.set(true);
    this.error.set(undefined);
    try {
      const numero = await this.lire();
      if (!numero) return this.refuser();
      if (this.isConfirme() && numero === this.originalNumberInfos().telPortable)
        return this.error.set('ui.page.error.not_modified');
      const issue = await this.envois.envoyer(this.individu.changerCoordonnee('mobile', numero));
      if (issue?.etat === 'accepte') this.success.emit();
      if (issue?.etat === 'refuse') this.refuser();
      if (issue?.etat === 'inconnu') this.error.set('ui.component.envoi.sans_reponse');
    } catch {
      // The ranges of all countries did not load.
      this.error.set('ui.page.error.generic');
    } finally {
      this.pending.set(false);
    }
  }

  private refuser() {
    // A number typed with its prefix is one of that country, whichever is chosen.
    const tape = this.phone().replace(/\s/g, '').replace(/^00/, '+');
    const numero = tape.startsWith('+') ? tape : this.userPrefix();
    this.error.set(`onboarding#ui.page.onboarding.mobile_${isFrancais(numero) ? 'fr' : 'int'}_inco`);
  }
}
