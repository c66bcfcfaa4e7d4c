import { isRegleDite } from '@app/core/versement/regles-abondement';
import { Component, computed, inject, signal } from '@angular/core';
import { type Periodicite, PERIODICITES } from '@vek/common';
import { rxResource } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { isEntreprisePayeuse } from '@app/core/entreprise/entreprise.model';
import { type Frequence, type Rythme } from '@app/core/versement/versement.model';
import { CartesChoixComponent } from '@app/shared/champs/cartes-choix.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { AnnoncesComponent } from '@app/shared/messages/annonces.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { HelpTabsComponent } from '@app/shared/messages/help-tabs.component';
import { OrdresEnRouteComponent } from '@app/shared/operation/ordres-en-route.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { VersementService } from '@app/core/versement/versement.service';
import { FermetureComponent } from '../fermeture.component';
import { ReduireImpotComponent } from '../reduire-impot.component';
import { VersementProvider } from '../versement.provider';

const CHOIX = {
  unique: { text: 'versement#ui.page.versement.type_versment.unique', imageLink: 'right_once_grey.svg' },
  programme: { text: 'versement#ui.page.versement.type_versment.programme', imageLink: 'right_hourglass_grey.svg' },
};

const SANS_AJOUT = 'versement#ui.page.versement.type_versment.programme_sans_ajout';

/** The second step: once, or regularly? With which employer? */
@Component({
  selector: 'app-frequence-versement',
  imports: [
    AnnoncesComponent,
    CartesChoixComponent,
    EtapeComponent,
    FermetureComponent,
    FormatPipe,
    HelpTabsComponent,
    InconnusComponent,
    OrdresEnRouteComponent,
    ReduireImpotComponent,
    RouterLink,
    TradComponent,
    TranslatePipe,
  ],
  templateUrl: './versement-frequence.component.html',
})
export class VersementFrequenceComponent {
  protected readonly provider = inject(VersementProvider);
  protected readonly offre = this.provider.offre;
  private readonly type = this.provider.reponses().type!;
  private readonly stored = this.provider.reponses().rythme;

  protected readonly periodicites = PERIODICITES;
  private readonly chemin = this.provider.chemin;
  protected readonly tag = {
    name: 'choix_reglement',
    chapter1: 'versement',
    level2: 2,
    customVars: { site: { 1: `[${this.type.toUpperCase()}]` } },
  };

  protected readonly employeurs = this.offre.getEmployeurs(this.type);
  protected readonly idEntreprise = signal(this.stored?.idEntreprise ?? this.employeurParDefaut());
  private readonly frequence = signal<Frequence | undefined>(this.stored?.frequence);
  protected readonly periodicite = signal<Periodicite>(this.stored?.periodicite ?? 'Mensuelle');

  private readonly frequences = computed(() => this.offre.getFrequences(this.type, this.idEntreprise()));
  /** The employer adds to what is paid in once, and the saver might expect it of regular payments too. */
  private readonly isSansAjout = computed(
    () =>
      isRegleDite(this.offre.getRegle(this.idEntreprise(), this.offre.getPlans(this.type))) &&
      !isEntreprisePayeuse(this.offre.entreprise(this.idEntreprise())),
  );
  protected readonly choix = computed(() =>
    this.frequences().map((frequence) => ({
      valeur: frequence,
      ...CHOIX[frequence],
      detail: frequence === 'programme' && this.isSansAjout() ? SANS_AJOUT : undefined,
    })),
  );
  /** The chosen rhythm, if this employer offers it. A single one is chosen already. */
  protected readonly choisie = computed(() => {
    const [seule, autre] = this.frequences();
    return this.frequences().find((frequence) => frequence === this.frequence()) ?? (autre ? undefined : seule);
  });
  protected readonly fermetures = computed(() => this.offre.getFermetures(this.type, this.idEntreprise()));
  protected readonly raison = computed(() => {
    if (this.fermetures().length) return 'versement#ui.page.versement.raison.ferme';
    if (this.offre.isSansFonds(this.idEntreprise())) return 'ui.component.inconnus.raison';
    return this.choisie() ? '' : 'versement#ui.page.versement.raison.frequence';
  });

  /** Payments that come back already: a new one is added to them. */
  private readonly versements = inject(VersementService);
  protected readonly existants = rxResource({ stream: () => this.versements.getVVP() });
  protected readonly programmes = computed(() => (this.existants.hasValue() ? this.existants.value() : []));

  private employeurParDefaut() {
    const principal = this.provider.individu()?.idEntreprise;
    const trouve = this.employeurs.find(({ idEntreprise }) => idEntreprise === principal) ?? this.employeurs.at(0);
    return trouve?.idEntreprise ?? '';
  }

  protected choisir(frequence?: string) {
    this.frequence.set(frequence as Frequence);
  }

  constructor() {
    this.provider.flux.retenir('rythme', this.idEntreprise, this.frequence, this.periodicite);
  }

  protected next() {
    const frequence = this.choisie();
    if (!frequence || this.raison()) return;
    const rythme: Rythme = { idEntreprise: this.idEntreprise(), frequence };
    if (frequence === 'programme') rythme.periodicite = this.periodicite();
    this.provider.flux.repondre({ rythme });
    this.chemin.avancer();
  }
}
