import { Component, computed, inject, viewChild } from '@angular/core';
import { type FondsOffert } from '@app/core/fonds';
import { getSomme } from '@app/core/utils/money';
import { FondsLettreComponent } from '../../fonds-lettre.component';
import { AjoutEntrepriseComponent } from '@app/shared/fonds/ajout-entreprise.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { getLignes, NOTICE, PrimeProvider } from '../prime.provider';

/** The funds of one plan, with what the employer adds to all that is placed. */
@Component({
  selector: 'app-prime-supports',
  imports: [AjoutEntrepriseComponent, FondsLettreComponent, FormatPipe, InconnusComponent, TradComponent],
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
      <app-ajout-entreprise
        #ajout
        pied
        class="petit"
        textes="prime#prime.abondement."
        inconnu="prime#prime.abondement.inconnu"
        [lignes]="lignes()"
        [simuler]="simuler"
        [place]="provider.reponse.aPlacer()"
      >
        @if (gagnable() > ajout.montant()) {
          &ngsp;<trad
            key="prime#prime.abondement.possible"
            [interpolation]="{ montant: gagnable() | format: 'amount' }"
          />
        }
      </app-ajout-entreprise>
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
  protected readonly lignes = computed(() => {
    const { reponse, parcours } = this.provider;
    const ouverte = parcours.ouverte();
    return getLignes(
      reponse.placements().map((placement) => {
        const isOuverte = placement.destination === ouverte;
        return isOuverte ? { ...placement, fonds: reponse.getFonds(ouverte, this.fonds().repartition()) } : placement;
      }),
    );
  });
  protected readonly simuler = (lignes: ReturnType<typeof getLignes>) =>
    this.provider.abondement.simuler(this.provider.reponse.aPlacer(), lignes);
  /** While money is left to share out, what this plan earns says nothing yet. */
  protected readonly isToutReparti = computed(() => {
    const { reponse, parcours } = this.provider;
    const ouverte = parcours.ouverte();
    const fonds = ouverte ? reponse.getFonds(ouverte, this.fonds().repartition()) : [];
    return !!ouverte && getSomme(fonds.map(({ montant }) => montant)) === reponse.getMontant(ouverte.cle);
  });
  /** The most that these plans earn: other funds may earn more, where this one has some that earn anything. */
  protected readonly gagnable = computed(() => {
    const { gagnables, parcours } = this.provider;
    const isAbonde = parcours.ouverte()?.fonds.some((fonds) => fonds.isAbonde);
    return isAbonde && gagnables.hasValue() ? gagnables.value()[0] : 0;
  });
}
