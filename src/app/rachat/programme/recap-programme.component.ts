import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { type Prevision, type Trace } from '@app/core/flux';
import { IndividuRequest } from '@app/core/individu';
import { type DemandeProgramme, type RachatProgramme, RachatService } from '@app/core/rachat';
import { type CredentialOrSMSCode } from '@app/core/security';
import { addWorkingDaysToDate, getJour } from '@app/core/utils/dates';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { prevue } from '@app/shared/flux/prevue';
import { AccuseReceptionMailComponent } from '@app/shared/identite/email/accuse-reception-mail.component';
import { CompteAVerifierComponent } from '@app/shared/identite/iban/compte-a-verifier.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { MessagesComponent } from '@app/shared/messages/messages.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { Store } from '@ngxs/store';
import { forkJoin, map, NEVER, of, type Observable, switchMap } from 'rxjs';
import { AccordRetraitComponent } from '../accord-retrait.component';
import { ArriveesRetraitComponent } from '../arrivees.component';
import { type Arrivee } from '../prevision';
import { PrevisionRachatService } from '../prevision.service';
import { type RachatSigne } from '../enregistre';
import { getPhraseProgramme } from '../phrase';
import { tagRachat } from '../tag';
import { BilanProgrammeComponent } from './bilan-programme.component';
import { RachatProvider } from '../rachat.provider';

interface PrevisionProgramme extends Prevision {
  /** Why its payments will wait. */
  sansDate?: Arrivee['sansDate'];
}

/** The members that tell a regular withdrawal from others. */
const getCommande = ({ idEnt, frequence, natureFiscale, montant }: DemandeProgramme) => [
  `${idEnt} ${frequence} ${natureFiscale} ${montant}`,
];

const toTrace = ({ id, idEnt, dateProchaineExecution: prochain }: RachatProgramme): Trace => ({
  idOpeInd: id,
  idEnt,
  prochain,
});

/** The last step of a regular withdrawal: what it comes to, consent, proof, submission. */
@Component({
  selector: 'app-rachat-recap-programme',
  imports: [
    AccordRetraitComponent,
    AccuseReceptionMailComponent,
    ArriveesRetraitComponent,
    BilanProgrammeComponent,
    CompteAVerifierComponent,
    EnvoiComponent,
    FormatPipe,
    InconnusComponent,
    MessagesComponent,
    PriceDirective,
    RouterLink,
    TradComponent,
  ],
  template: `<app-envoi
    [tag]="tag"
    [prevision]="prevision"
    [flux]="provider.flux"
    code="REMBOURSEMENT"
    [chercher]="chercher"
    suite="/rachat/synthese"
    [envoyer]="envoyer"
    [signer]="signer"
  >
    @if (prevision()) {
      <div class="cote">
        <section class="carte formulaire">
          <h2 class="doux petit"><trad key="rachat#ui.page.rachat.recap.vous_retirez" /></h2>
          <p class="montant--total" appPrice [price]="montant"></p>
          <p>
            <trad
              [key]="'rachat#ui.page.rachat.recap.programme_' + frequence.periodicite.toLowerCase()"
              [interpolation]="{ date: premiere | format: 'date' }"
            /><br />
            <trad
              [key]="'rachat#ui.page.rachat.recap.destination.' + (provider.paiement.compte() ? 'compte' : 'aucun')"
              [interpolation]="{ iban: provider.paiement.masque() }"
            />
          </p>
          @if (prevision()?.sansDate; as sansDate) {
            <app-arrivees-retrait [arrivees]="[{ sansDate, montant }]" />
          }
          @if (provider.isReglementModifiable()) {
            <a class="bouton bouton--lien changer" routerLink="/rachat/coordonnees">
              <trad key="rachat#ui.page.rachat.coord.changer" />
            </a>
          }
          <app-bilan-programme [compte]="compte()" [tires]="provider.programme.tires()" />
          <p class="doux petit"><trad key="rachat#ui.page.rachat.recap.programme_brut" /></p>
        </section>
        <div class="colonne">
          <app-compte-a-verifier />
          <app-accuse-reception-mail class="carte" />
          <app-accord-retrait texte="accord_programme">
            <app-inconnus [textes]="inconnus()" (reessayer)="prevision.charge.reload()" />
            @if (provider.situation.totalDettes(); as montant) {
              <p class="message message--attention">
                <trad
                  key="rachat#ui.page.rachat.accueil.dettes"
                  [interpolation]="{ montant: montant | format: 'amount' }"
                />
              </p>
            }
            @let deja = programme().deja;
            @if (deja?.arret; as arret) {
              <p class="message message--attention">
                <trad [key]="'rachat#ui.page.rachat.recap.arret_' + arret" />
              </p>
            }
            @if (deja?.date; as date) {
              <p class="message message--info">
                <trad key="rachat#ui.page.rachat.recap.existants" [interpolation]="{ date: date | format: 'date' }" />
              </p>
            }
            <p><trad key="rachat#ui.page.rachat.recap.programme_arret" /></p>
          </app-accord-retrait>
        </div>
      </div>
    }
    <app-messages [messages]="provider.messages()?.recap" />
  </app-envoi>`,
  styles: `
    .changer {
      justify-self: start;
    }
  `,
})
export class RachatRecapProgrammeComponent {
  private readonly service = inject(RachatService);
  private readonly store = inject(Store);
  private readonly previsions = inject(PrevisionRachatService);
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('recapitulatif');

  protected readonly frequence = this.provider.programme.frequence()!;
  /** On a closed day nothing leaves. */
  protected readonly premiere = getJour(addWorkingDaysToDate(this.frequence.premiere, 0));
  protected readonly montant = this.provider.reponses().montant!;
  protected readonly prevision = prevue(() => (this.provider.flux.isEnvoye() ? NEVER : this.prevoir()));
  protected readonly compte = computed(() => this.provider.programme.compter(this.montant));
  protected readonly inconnus = computed(() =>
    this.provider.situation.dettes() ? [] : ['rachat#ui.page.rachat.accueil.dettes_inconnues'],
  );

  /** From what is held now, and paid to the account of now. */
  private prevoir(): Observable<PrevisionProgramme> {
    const { programme, paiement, situation } = this.provider;
    return forkJoin([
      programme.load(),
      situation.dettes() ? of(0) : situation.loadDettes(),
      situation.enCours() ? of(0) : situation.loadMouvements(),
      this.store.dispatch(new IndividuRequest(true)),
    ]).pipe(
      switchMap(() => this.previsions.getAttente(situation.dettes())),
      map((sansDate) => {
        const { total = 0, reste = -1, echeances = 0, isEpuisement } = this.compte() ?? {};
        const isEpuisee = reste < 0 || echeances < (programme.limites()?.echeancesMin ?? 0);
        const tires = programme.tires();
        const manque = isEpuisee ? 'epargne_changee' : paiement.compte() ? '' : 'raison.compte';
        const compte = { type: 'compte' as const, montant: this.montant, libelle: paiement.masque() };
        return {
          sansDate,
          inconnus: { arrivee: sansDate === 'inconnue', reguliers: programme.isExistantsInconnus() },
          montant: this.montant,
          effet: {
            phrase: manque
              ? undefined
              : getPhraseProgramme({ ...this.programme(), sansDate }, compte.libelle, this.format, this.translate),
            depart: {
              type: 'vente' as const,
              montant: total,
              libelle: tires?.noms.join(', ') ?? '',
              notes: isEpuisement ? ['rachat#ui.page.rachat.montant-periode.epuisement'] : [],
            },
            arrivees: [compte],
            impots: tires?.impots,
          },
          raison: manque && `rachat#ui.page.rachat.${manque}`,
          commande: isEpuisee ? undefined : getCommande(programme.getDemande()),
        };
      }),
    );
  }

  protected readonly chercher = () =>
    this.service
      .getProgrammes()
      .pipe(map((programmes) => programmes.map((un) => ({ ...toTrace(un), commande: getCommande(un) }))));

  protected readonly envoyer = (_: Prevision, proof: CredentialOrSMSCode): Observable<Trace[]> =>
    this.service
      .postProgramme(this.provider.programme.getDemande(), proof)
      .pipe(map((programme) => [toTrace(programme)]));
  protected readonly programme = computed(() => ({
    montant: this.montant,
    frequence: this.frequence.periodicite,
    prochain: this.premiere,
    compte: this.compte(),
    tires: this.provider.programme.tires(),
    deja: this.provider.programme.getDejaRegulier(this.frequence),
  }));
  private readonly format = inject(FormatPipe);
  private readonly translate = inject(TranslatePipe);
  protected readonly signer = ({ sansDate }: PrevisionProgramme): Partial<RachatSigne> => ({
    isComplet: true,
    programme: { ...this.programme(), sansDate },
  });
}
