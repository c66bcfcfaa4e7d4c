import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { IndividuState } from '@app/core/individu';
import { format } from '@app/core/utils/format';
import { ContenuComponent } from '@app/shared/texte/contenu.component';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { type Partenaire, PartenairesService } from './partenaires.service';
import { AppProvider } from '@app/core/app/app.provider';

/** The partners whose offers the employer opens. */
@Component({
  selector: 'app-offres',
  imports: [ChargeComponent, ContenuComponent, RouterLink, TradComponent, TranslatePipe],
  template: `
    <app-charge [load]="load"
      ><ng-template>
        @for (offre of offres(); track offre.partenaire) {
          <section class="colonne">
            <app-contenu [nom]="'introduction_' + offre.partenaire" [donnees]="offre.donnees" />
            @if (offre.banniere.hasValue()) {
              <a [routerLink]="offre.partenaire">
                <img
                  [src]="offre.banniere.value()"
                  [alt]="'mes-outils#ui.page.mes_outils.offres_partenaires.bouton_' + offre.partenaire | translate"
                />
              </a>
            } @else {
              <a class="bouton bouton--clair" [routerLink]="offre.partenaire"
                ><trad [key]="'mes-outils#ui.page.mes_outils.offres_partenaires.bouton_' + offre.partenaire"
              /></a>
            }
          </section>
        } @empty {
          <p><trad key="mes-outils#ui.page.mes_outils.offres_partenaires.aucune" /></p>
        }</ng-template
    ></app-charge>
  `,
  styles: `
    img {
      display: block;
      width: 100%;
      border-radius: 14px;
    }
  `,
  host: { class: 'colonne' },
})
export class OffresComponent {
  private readonly store = inject(Store);
  private readonly partenaires = inject(PartenairesService);
  private readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  private readonly individu = this.store.selectSnapshot(IndividuState.individu);

  private readonly connues = (['zelb', 'valdoren'] as const).map((partenaire) => ({
    partenaire,
    donnees: this.getDonnees(partenaire),
    // Without the picture a button leads to the same page.
    banniere: rxResource({
      params: () => this.isOuverte(partenaire) || undefined,
      stream: () => this.partenaires.getBanniere(partenaire),
    }),
  }));
  protected readonly offres = computed(() => this.connues.filter(({ partenaire }) => this.isOuverte(partenaire)));
  protected readonly load = () => this.store.dispatch(new GetEntrepriseRequest(this.individu?.idEntreprise ?? ''));

  constructor() {
    inject(AppProvider).setTc_vars({ name: 'liste', level2: 5, chapter1: 'offres_partenaires' });
  }

  private isOuverte(partenaire: Partenaire) {
    const { flagPropositionPretConso, flagAdiWeb } = this.entreprise()?.habilitationEntreprise ?? {};
    return partenaire === 'zelb' ? flagPropositionPretConso : flagAdiWeb;
  }

  private getDonnees(partenaire: Partenaire) {
    const pathIcon = environment.path.icon;
    if (partenaire === 'zelb') return { pathIcon };
    const { flagAdhesionAdi, codeOptionAdi, dateAdhesionAdi } = this.individu ?? {};
    const lng = this.store.selectSnapshot(LexivoState.activeLng);
    return {
      pathIcon,
      adhesion: !!flagAdhesionAdi,
      codeAdhesion: codeOptionAdi ?? '',
      dateAdhesion: format(dateAdhesionAdi, 'date', lng) ?? '',
    };
  }
}
