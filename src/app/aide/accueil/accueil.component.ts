import { Component, computed, effect, inject, linkedSignal, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { Router, RouterLink } from '@angular/router';
import { AideService } from '@app/core/aide/aide.service';
import { EgainService, type Teneur } from '@app/core/aide/egain.service';
import { EntrepriseState } from '@app/core/entreprise';
import { IndividuState } from '@app/core/individu';
import { MessagerieService } from '../messagerie/messagerie.service';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { of } from 'rxjs';
import { ArticlesComponent } from '../articles/articles.component';
import { ContactsComponent } from '../contact/contacts.component';
import { PagesComponent } from '../pages.component';
import { AppProvider } from '@app/core/app/app.provider';
import { completerEntree } from '@app/core/app/entree';

const PAR_PAGE = 10;

/** Where a question finds its answer: in the articles, by message, by telephone. */
@Component({
  selector: 'app-accueil-aide',
  imports: [
    ArticlesComponent,
    AttenteComponent,
    ContactsComponent,
    InconnusComponent,
    PagesComponent,
    RouterLink,
    TelephoneComponent,
    TradComponent,
    TranslatePipe,
  ],
  templateUrl: './accueil.component.html',
  styles: `
    .recherche {
      display: flex;
      flex-wrap: wrap;
      align-items: end;
      gap: var(--e3);
    }
    .recherche .champ {
      flex: 1 1 240px;
    }
  `,
  host: { class: 'cote' },
})
export class AccueilAideComponent {
  protected readonly illustration = `${environment.path.image}illustrationHelpCenter.svg`;
  private readonly egain = inject(EgainService);
  private readonly aide = inject(AideService);
  private readonly messagerie = inject(MessagerieService);
  private readonly store = inject(Store);
  private readonly individu = this.store.selectSignal(IndividuState.individu);

  /** A saver with both kinds of savings says which the question is about, where each has articles of its own. */
  protected readonly hasDeux = computed(
    () =>
      !!this.individu()?.estIndividuVEK &&
      !!this.individu()?.estIndividuPER &&
      this.egain.getPortail('bqa') !== this.egain.getPortail('vek'),
  );
  /** As it was left, for who comes back: the browser's history keeps it with the page. */
  protected readonly teneur = signal<Teneur>(inject(Router).currentNavigation()?.extras.state?.['teneur'] ?? 'vek');
  protected readonly portail = computed(() => this.egain.getPortail(this.teneur()));

  protected readonly mot = signal('');
  private readonly cherche = signal<{ mot: string } | undefined>(undefined);
  /** What is searched, of the savings that the question is about. */
  private readonly recherche = computed(() => {
    const [cherche, portail] = [this.cherche(), this.portail()];
    return cherche && portail ? { ...cherche, portail } : undefined;
  });
  protected readonly trouves = rxResource({
    params: () => this.recherche(),
    stream: ({ params }) => this.egain.search(params.mot, params.portail),
  });
  protected readonly page = linkedSignal({ source: this.recherche, computation: () => 0 });
  protected readonly affiches = computed(() =>
    this.trouves.hasValue() ? this.trouves.value().slice(this.page() * PAR_PAGE, (this.page() + 1) * PAR_PAGE) : [],
  );

  protected readonly populaires = rxResource({
    params: () => this.portail(),
    stream: ({ params }) => this.egain.getArticlesPopulaires('ZARV_WEB', params),
  });
  protected readonly tutoriels = rxResource({ stream: () => this.aide.getTutoriels() });

  protected readonly hasMessagerie = this.store.selectSignal(EntrepriseState.hasMessagerie);
  protected readonly nonLus = rxResource({
    params: () => this.hasMessagerie(),
    stream: ({ params }) => (params ? this.messagerie.getNombreNonLus() : of(0)),
  });

  constructor() {
    inject(AppProvider).setTc_vars({ name: 'service_client', chapter1: 'contact', level2: 5 });
    effect(() => completerEntree({ teneur: this.teneur() }));
  }

  /** An empty field has no answers. */
  protected saisir(mot: string) {
    this.mot.set(mot);
    if (!mot) this.cherche.set(undefined);
  }

  protected chercher() {
    const mot = this.mot().trim();
    if (mot.length > 1) this.cherche.set({ mot });
  }
}
