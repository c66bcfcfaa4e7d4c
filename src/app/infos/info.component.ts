import { Component, computed, effect, inject, linkedSignal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { TemplateService } from '@app/core/template';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { TradComponent } from '@app/shared/texte';
import { ContenuComponent } from '@app/shared/texte/contenu.component';
import { PageCasDeblocageComponent } from './cas-deblocage.component';
import { classe, DonneesService } from './donnees.service';
import { FamilleComponent } from './famille.component';
import { map, of } from 'rxjs';
import { getNom, INFOS } from './noms';
import { AppProvider } from '@app/core/app/app.provider';

/** Pages that say other things to who has other savings. */
const SELON_EPARGNE = /^(deblocages|fiscalites|reclamations)/;

/** A page of information, by its name. */
@Component({
  selector: 'app-info',
  imports: [
    ChargeComponent,
    PageCasDeblocageComponent,
    ContenuComponent,
    FamilleComponent,
    SubnavComponent,
    TradComponent,
  ],
  template: `
    <main class="page">
      <app-subnav [navInfo]="{ text: { key: titre() } }" />
      <!-- Each page is a text of its own, shown from its top or from the place that its address names. -->
      @for (page of [name()]; track page) {
        <app-charge [load]="load"
          ><ng-template>
            @switch (page) {
              @case (['deblocages', 'deblocages-pel'].includes(page) ? page : undefined) {
                <app-cas-deblocage />
              }
              @case ('fiscalites') {
                <section class="carte formulaire">
                  <p><trad key="ui.component.fiscalite.intro" /></p>
                  <ul class="lignes">
                    @for (document of documents(); track document.nom) {
                      <li>
                        <a
                          class="bouton bouton--lien"
                          target="_blank"
                          rel="noreferrer"
                          [href]="getAddress(document.nom)"
                        >
                          <trad [key]="document.key" />
                        </a>
                      </li>
                    }
                  </ul>
                </section>
              }
              @default {
                @if (hasDeux()) {
                  <app-famille [isPel]="affiche().endsWith('-pel')" (isPelChange)="changer($event)" />
                }
                <app-contenu [nom]="affiche()" [donnees]="donnees()" [ancre]="ancre()" />
              }
            }
          </ng-template>
        </app-charge>
      }
    </main>
  `,
  host: { style: 'display: contents' },
})
export class InfoComponent {
  private readonly route = inject(ActivatedRoute);
  private readonly app = inject(AppProvider);
  private readonly service = inject(DonneesService);
  private readonly template = inject(TemplateService);

  /** Pages of information lead to each other. */
  protected readonly name = toSignal(this.route.paramMap.pipe(map((params) => params.get('name') ?? '')), {
    requireSync: true,
  });
  protected readonly ancre = toSignal(this.route.fragment);
  private readonly nom = computed(() => getNom(INFOS, this.name()));
  protected readonly titre = computed(() => this.nom()?.titre ?? 'ui.component.nav_header.infos_utiles');
  protected readonly affiche = linkedSignal(this.name);
  /** Claims go to the keeper of the plan in question. */
  protected readonly hasDeux = computed(
    () => this.name().startsWith('reclamations') && this.service.familles().isVekAndPel,
  );
  protected readonly donnees = computed(() => this.getDonnees(this.name()));
  protected readonly documents = computed(() =>
    [
      { nom: 'fiscalite_pdf', key: 'ui.component.fiscalite.epargne', isOffert: this.service.familles().isVek },
      { nom: 'fiscalite_per_pdf', key: 'ui.component.fiscalite.retraite', isOffert: this.service.familles().isPel },
    ].filter(({ isOffert }) => isOffert || !this.service.isConnecte),
  );
  protected readonly load = () => (SELON_EPARGNE.test(this.name()) ? this.service.loadFamilles() : of(undefined));

  constructor() {
    effect(() => this.app.titre.set(this.titre()));
    effect(() => {
      const tag = this.nom()?.tag;
      if (tag) this.app.setTc_vars({ name: tag, chapter1: 'informations_utiles', level2: 5 });
    });
  }

  private getDonnees(name: string) {
    const { pathIcon, kivBaseUrl } = this.service.communes;
    const { isConnecte } = this.service;
    if (name === 'informations-securite') {
      return {
        pathIcon,
        kivBaseUrl,
        authenticated: classe(isConnecte),
        unauthenticated: classe(!isConnecte),
      };
    }
    const { isOnlyPel, isVekAndPel } = this.service.familles();
    return { kivBaseUrl, isOnlyPel, isVekAndPel, isVekOrPel: true, connected: isConnecte };
  }

  protected changer(isPel: boolean) {
    this.affiche.set(isPel ? 'reclamations-pel' : 'reclamations');
  }

  protected getAddress(document: string) {
    return this.template.getAddress(document);
  }
}
