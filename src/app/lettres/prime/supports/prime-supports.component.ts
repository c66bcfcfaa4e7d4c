import { Component, computed, inject, viewChild } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { type FondsOffert } from '@app/core/fonds';
import { getSomme } from '@app/core/utils/money';
import { FondsLettreComponent } from '../../fonds-lettre.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { switchMap, timer } from 'rxjs';
import { PAUSE } from '../abondement-prime';
import { getLignes, NOTICE, PrimeProvider } from '../prime.provider';

/** The funds of one plan, with what the employer adds to all that is placed. */
@Component({
  selector: 'app-prime-supports',
  imports: [FondsLettreComponent, FormatPipe, InconnusComponent, TradComponent],
  template: `<app-fonds-lettre
    [faq]="'ZARV_VV_REPART' + (provider.abondement.isDit() ? ',ZARV_ABO' : '')"
    [montrerRegle]="provider.abondement.isRegleDite() ? montrerRegle : undefined"
    [getRegles]="provider.abondement.isRegleDite() ? getRegles : undefined"
  >
    <app-inconnus
      [textes]="provider.abondement.isInconnu() ? ['prime#prime.abondement.inconnu'] : []"
      (reessayer)="provider.abondement.reessayer()"
    />
    @if (notice(); as type) {
      <section class="message message--info formulaire">
        <strong><trad [key]="textes + 'title.' + type" /></strong>
        <p><trad [key]="textes + 'body.' + type" /></p>
      </section>
    }
    @if (provider.abondement.isChiffre() && isToutReparti()) {
      <p pied class="petit" role="status">
        @if (ajout.error()) {
          <trad key="prime#prime.abondement.inconnu" />
        } @else if (ajout.isLoading() && !montant()) {
          <trad key="prime#prime.abondement.attente" />
        } @else {
          <span>
            @if (montant(); as montant) {
              <trad
                key="prime#prime.abondement.ajout"
                [interpolation]="{ montant: montant | format: 'amount', total: total() | format: 'amount' }"
              />
            } @else {
              <trad key="prime#prime.abondement.aucun" />
            }
            @if (possible(); as possible) {
              &ngsp;<trad
                key="prime#prime.abondement.possible"
                [interpolation]="{ montant: possible | format: 'amount' }"
              />
            }
          </span>
        }
      </p>
    }
  </app-fonds-lettre>`,
})
export class PrimeSupportsComponent {
  protected readonly provider = inject(PrimeProvider);
  protected readonly textes = NOTICE;
  protected readonly notice = computed(() => {
    const plan = this.provider.parcours.ouverte();
    return plan && this.provider.hasNotice(plan) ? plan.typeDispositif : undefined;
  });
  private readonly fonds = viewChild.required(FondsLettreComponent);

  private readonly cadre = computed(() => this.provider.lettre.operation()?.operationCollective?.cadre);
  protected readonly getRegles = (idDispositif: string) =>
    this.provider.abondement.getRegles(idDispositif, this.cadre());
  protected readonly montrerRegle = ({ idDispositif = '', idFonds: idFond }: Partial<FondsOffert>) =>
    this.provider.abondement.afficherRegles(
      { idDispositif, idFond, titreDispositif: this.provider.parcours.ouverte()?.libelle ?? '' },
      this.cadre(),
    );

  /** What is placed in all plans; the one that is being shared out counts as it stands. */
  private getLignes() {
    const { reponse, parcours } = this.provider;
    const ouverte = parcours.ouverte();
    return getLignes(
      reponse.placements().map((placement) => {
        const isOuverte = placement.destination === ouverte;
        return isOuverte ? { ...placement, fonds: reponse.getFonds(ouverte, this.fonds().repartition()) } : placement;
      }),
    );
  }
  /** While money is left to share out, what this plan earns says nothing yet. */
  protected readonly isToutReparti = computed(() => {
    const { reponse, parcours } = this.provider;
    const ouverte = parcours.ouverte();
    const fonds = ouverte ? reponse.getFonds(ouverte, this.fonds().repartition()) : [];
    return !!ouverte && getSomme(fonds.map(({ montant }) => montant)) === reponse.getMontant(ouverte.cle);
  });
  protected readonly ajout = rxResource({
    params: () => {
      const instructions = this.provider.abondement.isChiffre() ? this.getLignes() : [];
      return instructions.length ? instructions : undefined;
    },
    stream: ({ params }) =>
      timer(PAUSE).pipe(switchMap(() => this.provider.abondement.simuler(this.provider.reponse.aPlacer(), params))),
  });
  protected readonly montant = computed(() => (this.ajout.hasValue() ? this.ajout.value()?.mtAbondementNet : 0));
  protected readonly total = computed(() => getSomme([this.provider.reponse.aPlacer(), this.montant()]));

  /** The most that these plans earn, where other funds earn more. */
  protected readonly possible = computed(() => {
    const [possible] = this.provider.gagnables.hasValue() ? this.provider.gagnables.value() : [0];
    return possible > (this.montant() ?? 0) ? possible : undefined;
  });
}
