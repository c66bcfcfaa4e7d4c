import { Component, computed, effect, ElementRef, inject, input, output, signal, untracked } from '@angular/core';
import { type AlerteFonds, AlerteService } from '@app/core/alerte';
import { type PositionFonds } from '@app/core/dispositifs';
import { Envois, siFait } from '@app/core/envoi';
import { map, type Subscription } from 'rxjs';
import { ChampMontantComponent, ChampsMontant } from '../../champs/champ-montant.component';
import { Dialogs } from '../../dialog/dialogs';
import { CloneurPermDirective } from '../../page/cloneur-perm.directive';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { AppProvider } from '@app/core/app/app.provider';
import { ConfigProvider } from '@app/core/config/config.provider';

/** The saver is told when the value of a fund passes a threshold, or when the fund changes. */
@Component({
  selector: 'app-alerte-vl',
  imports: [ChampMontantComponent, CloneurPermDirective, FormatPipe, TradComponent],
  templateUrl: './alerte-vl.component.html',
  providers: [ChampsMontant],
})
export class AlerteVlComponent {
  private readonly service = inject(AlerteService);
  private readonly envois = inject(Envois);
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);
  private readonly element = inject<ElementRef<Element>>(ElementRef).nativeElement;

  readonly fond = input.required<Pick<PositionFonds, 'dtVl' | 'idFonds' | 'vl'>>();
  /** Whether some are on record. */
  readonly hasAlerte = output<boolean>();

  protected readonly hasReport = inject(ConfigProvider).edition.hasSeuils;
  protected readonly vlDepasse = signal<number | undefined>(undefined);
  protected readonly vlSous = signal<number | undefined>(undefined);
  protected readonly report = signal(false);
  protected readonly state = signal<'loading' | 'ready' | 'saving' | 'failed'>('loading');
  /** The alerts on record. */
  protected readonly alertes = signal<AlerteFonds[]>([]);
  /** What was typed could not be saved: it stays, however late the alerts are read anew. */
  private isAGarder = false;
  private demande?: Subscription;

  protected readonly isTooLow = computed(() => !!this.vlDepasse() && this.vlDepasse()! < this.fond().vl);
  protected readonly isTooHigh = computed(() => !!this.vlSous() && this.vlSous()! > this.fond().vl);
  private readonly champs = inject(ChampsMontant);
  protected readonly isValid = computed(
    () =>
      !this.isTooLow() &&
      !this.isTooHigh() &&
      !this.champs.isIllisible() &&
      !!(this.vlDepasse() || this.vlSous() || this.report() || this.alertes().length),
  );

  /** Plans that are loaded again bring the same fund anew: what is being typed stays. */
  private readonly idFonds = computed(() => this.fond().idFonds);

  constructor() {
    effect(() => {
      this.idFonds();
      this.isAGarder = false;
      untracked(() => this.load());
    });
  }

  protected load() {
    this.state.set('loading');
    if (!this.isAGarder) this.dialogs.oublierSaisie(this.element);
    this.demande?.unsubscribe();
    this.demande = this.service.getAlertesFonds(this.idFonds()).subscribe({
      next: (alertes) => this.fill(alertes),
      error: () => this.state.set('failed'),
    });
  }

  private fill(alertes: AlerteFonds[]) {
    if (!this.isAGarder) this.montrer(alertes);
    this.alertes.set(alertes);
    this.hasAlerte.emit(!!alertes.length);
    this.state.set('ready');
  }

  private montrer(alertes: AlerteFonds[]) {
    const valeur = (wanted: AlerteFonds['sens']) => {
      const alerte = alertes.find(({ sens }) => sens === wanted);
      return alerte && Number(alerte.valeur);
    };
    this.vlDepasse.set(valeur('PLAFOND'));
    this.vlSous.set(valeur('PLANCHER'));
    this.report.set(alertes.some(({ type }) => type === 'REPORT'));
  }

  protected validate(event: Event) {
    event.preventDefault();
    if (!this.isValid() || this.state() !== 'ready') return;
    const { idFonds } = this.fond();
    const seuil = (sens: AlerteFonds['sens'], valeur?: number): AlerteFonds[] =>
      valeur ? [{ idFonds, type: 'VL', sens, valeur: String(valeur) }] : [];
    this.save([
      ...seuil('PLAFOND', this.vlDepasse()),
      ...seuil('PLANCHER', this.vlSous()),
      ...(this.report() ? [{ idFonds, type: 'REPORT' } as const] : []),
    ]);
  }

  protected deleteAlerte() {
    if (this.state() === 'ready') this.save([]);
  }

  /** These take the place of all that are on record, which are then shown anew. */
  private async save(voulues: readonly AlerteFonds[]) {
    const idFonds = this.idFonds();
    const isMeme = (a: AlerteFonds, b: AlerteFonds) =>
      a.type === b.type && a.sens === b.sens && Number(a.valeur ?? 0) === Number(b.valeur ?? 0);
    const isFait = (tenues: readonly AlerteFonds[]) =>
      tenues.length === voulues.length && voulues.every((voulue) => tenues.some((tenue) => isMeme(tenue, voulue)));
    this.state.set('saving');
    const issue = await this.envois.envoyer({
      envoyer: () => this.service.saveAlertesFonds(this.alertes(), voulues),
      chercher: siFait(() => this.service.getAlertesFonds(idFonds).pipe(map(isFait))),
      // The plans say which funds have alerts.
      change: 'plans',
      lieu: '',
    });
    this.isAGarder = issue?.etat !== 'accepte';
    this.load();
    if (issue?.etat === 'accepte') {
      if (!voulues.length) this.revenirAuTitre();
      this.app.showSnackBar({ message: 'ui.page.error.changeffectue', opts: { duration: 5000, isFait: true } });
    } else if (issue) this.app.showSnackBar({});
  }

  /** Without alerts there is nothing to save: no button here takes the focus back. */
  private revenirAuTitre() {
    if (!document.activeElement?.matches('body, mat-dialog-container')) return;
    this.element.closest('details')?.querySelector('summary')?.focus({ preventScroll: true });
  }
}
