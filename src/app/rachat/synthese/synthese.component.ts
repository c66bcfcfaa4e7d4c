import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { Router, RouterLink } from '@angular/router';
import { type Demande, DemandesService } from '@app/core/demandes';
import { type Trace } from '@app/core/flux';
import { getOrdreSeuil } from '@app/core/operation';
import { getSeuilAtteint, OrganisationState } from '@app/core/organisation';
import { getJour, getLatest } from '@app/core/utils/dates';
import { getSeul } from '@app/core/utils/lists';
import { ConfirmationComponent } from '@app/shared/flux/confirmation.component';
import { getEtatRecu } from '@app/shared/flux/ordre-recu';
import { CompteAVerifierComponent } from '@app/shared/identite/iban/compte-a-verifier.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { AnciensReguliersComponent } from '@app/shared/operation/anciens-reguliers.component';
import { LexivoDirective, TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { type Arrivee, getPartNotaire, getTexteManque, isVerse } from '../prevision';
import { PrevisionRachatService } from '../prevision.service';
import { BilanProgrammeComponent } from '../programme/bilan-programme.component';
import { ArriveesRetraitComponent } from '../arrivees.component';
import { RachatProvider } from '../rachat.provider';
import { EffetEvenementComponent } from '../effet-evenement.component';
import { getPhraseProgramme } from '../phrase';
import { SeuilsAttendusComponent } from '../seuils-attendus.component';
import { tagRachat } from '../tag';

/** The withdrawal is recorded: what comes next, and what is still missing. */
@Component({
  selector: 'app-rachat-synthese',
  imports: [
    AnciensReguliersComponent,
    ArriveesRetraitComponent,
    BilanProgrammeComponent,
    CompteAVerifierComponent,
    ConfirmationComponent,
    EffetEvenementComponent,
    FormatPipe,
    InconnusComponent,
    LexivoDirective,
    RouterLink,
    SeuilsAttendusComponent,
    TradComponent,
  ],
  template: `@if (synthese(); as synthese) {
    <app-confirmation
      [phrase]="phrase()"
      [effet]="prevision()?.effet"
      [etat]="etat()"
      [inconnus]="synthese.inconnus"
      [references]="references()"
      [noms]="noms()"
      [entreprise]="entreprise()"
      [suivi]="suivi()"
      [tag]="tag"
      [aFaire]="!!synthese.programme?.deja?.date || !!premier()"
    >
      @for (manque of manques(); track manque.texte) {
        <div manque class="message message--attention formulaire" role="alert">
          @if (manque.seuil; as seuil) {
            <p>
              <strong>
                <trad
                  key="rachat#ui.page.rachat.synthese.alerte_rachat_important"
                  [interpolation]="{ montant: seuil | format: 'amount' }"
                />
              </strong>
            </p>
          }
          <p [id]="manque.texte">
            <trad [key]="'rachat#ui.page.rachat.synthese.' + manque.texte" />&ngsp;
            @if (manque.dossiers.length > 1) {
              <trad key="rachat#ui.page.rachat.synthese.pieces_chacune" />
            }
          </p>
          @for (dossier of manque.dossiers; track dossier.id) {
            <a
              class="bouton"
              [class]="dossier === premier() ? 'bouton--fort' : 'bouton--clair'"
              routerLink="/upload"
              [queryParams]="{ reference: dossier.id }"
              [attr.aria-describedby]="manque.texte"
            >
              <span>
                <trad key="upload#ui.page.upload.send_justif" />
                @if (manque.dossiers.length > 1) {
                  ({{ dossier.nom }})
                }
              </span>
            </a>
          }
        </div>
      }
      <app-inconnus
        manque
        [textes]="isManqueInconnu() ? ['ui.component.demandes_inconnues'] : []"
        (reessayer)="charge.reload()"
      />
      @let deja = programme()?.deja;
      @if (deja?.arret; as arret) {
        <p class="message message--attention">
          <trad [key]="'rachat#ui.page.rachat.recap.arret_' + arret" />
        </p>
      }
      @if (deja?.date; as date) {
        <app-anciens-reguliers type="retrait" [id]="deja?.id" [avant]="date" />
      }
      @if (prevision(); as prevision) {
        <app-effet-evenement [ordre]="prevision" [isEnvoye]="true" />
        <app-seuils-attendus [prevision]="prevision" />
      }
      @if (isDetaillee()) {
        <section class="carte formulaire">
          <h2 class="doux petit">
            <trad [key]="'rachat#ui.page.rachat.recap.' + titre()" />
          </h2>
          <app-arrivees-retrait [arrivees]="arrivees()" [total]="recu()" />
          @if (isNaissanceAttendue()) {
            <ng-container *lexivo="'suivi'">
              <a class="bouton bouton--clair" routerLink="/profil/etat-civil">
                <trad key="suivi#action.naissance" />
              </a>
            </ng-container>
          }
        </section>
      }
      @if (programme(); as programme) {
        <section class="carte"><app-bilan-programme [compte]="programme.compte" [tires]="programme.tires" /></section>
      }
      @if (isVersCompte() && !isAttenteDite()) {
        <app-compte-a-verifier />
      }
    </app-confirmation>
  }`,
})
export class RachatSyntheseComponent {
  private readonly provider = inject(RachatProvider);
  private readonly router = inject(Router);
  private readonly previsions = inject(PrevisionRachatService);
  private readonly format = inject(FormatPipe);
  private readonly translate = inject(TranslatePipe);
  private readonly retention = inject(Store).selectSignal(
    OrganisationState.getParamOrga('SEUIL_RETENTION_RACHAT_COMMUNICATION'),
  );
  protected readonly tag = tagRachat('confirmation');
  protected readonly synthese = this.provider.flux.resultat;
  private readonly operations = computed(() => this.synthese()?.traces ?? []);
  protected readonly references = this.provider.flux.references;
  private readonly nommer = ({ idEnt, idOpeInd }: Trace) =>
    [this.provider.situation.nomEmployeur()(idEnt) ?? [], idOpeInd].flat().join(', ');
  protected readonly entreprise = computed(() =>
    getSeul(this.operations().map(({ idEnt }) => this.provider.situation.nomEmployeur()(idEnt))),
  );
  /** Each employer has its own, and so have available money, what an event frees, and a fund that waits for its price. */
  protected readonly noms = computed(() => {
    const lues = this.lue()?.operations ?? [];
    const isMixte = new Set(lues.map(({ typeAvoirs }) => typeAvoirs)).size > 1;
    return this.operations().map((trace) => {
      const lue = lues.find(({ idOpeInd }) => idOpeInd === trace.idOpeInd);
      const argent = lue && isMixte && `rachat#ui.page.rachat.validation.avoirs.${lue.typeAvoirs}`;
      return [
        argent && this.translate.transform(argent),
        lues.length > 1 && lue && getOrdreSeuil(lue)?.nomFonds,
        !this.entreprise() && this.provider.situation.nomEmployeur()(trace.idEnt),
      ]
        .filter(Boolean)
        .join(', ');
    });
  });
  /** A regular one, from the first day that was recorded: the signed one may have passed meanwhile. */
  protected readonly programme = computed(() => {
    const { programme } = this.synthese() ?? {};
    const { prochain } = this.operations().at(0) ?? {};
    if (!programme || !prochain) return programme;
    const { deja } = programme;
    return {
      ...programme,
      prochain,
      deja: deja && { ...deja, date: deja.date && getLatest([deja.date, getJour(prochain)]) },
    };
  });
  /** Where it shows from now on: a regular one among what comes back, where it can be stopped. */
  protected readonly suivi = computed(() =>
    this.router.parseUrl(
      this.synthese()?.programme
        ? `/profil/operations/${this.references()[0]}?type=retrait`
        : '/operation-en-cours/remboursement',
    ),
  );
  /** As it was foreseen, until it is read as it was recorded. */
  private readonly relue = rxResource({
    params: () => this.synthese()?.prevision,
    stream: ({ params }) => this.previsions.relire(params, this.references()),
  });
  private readonly lue = computed(() => (this.relue.hasValue() ? this.relue.value() : undefined));
  protected readonly prevision = computed(() => this.lue() ?? this.synthese()?.prevision);
  protected readonly phrase = computed(() => {
    const programme = this.programme();
    const effet = (this.prevision() ?? this.synthese())?.effet;
    return programme
      ? getPhraseProgramme(programme, effet?.arrivees?.[0]?.libelle ?? '', this.format, this.translate)
      : effet?.phrase;
  });
  /** As all regular ones are. */
  protected readonly isVersCompte = computed(() => {
    const prevision = this.prevision();
    return !prevision || (prevision.destination === 'compte' && isVerse(prevision));
  });
  private readonly notaire = computed(() => getPartNotaire(this.prevision()));
  protected readonly recu = computed(() => this.notaire()?.recu ?? this.prevision()?.recu);
  /** The notary does not get what the employer pays. */
  protected readonly titre = computed(() => {
    const notaire = this.notaire();
    if (!notaire) return 'vous_recevez';
    return notaire.reste ? 'dates' : 'notaire_recoit';
  });
  /** Of a regular one, only why they wait. */
  protected readonly arrivees = computed((): readonly Arrivee[] => {
    const { sansDate, montant = 0 } = this.synthese()?.programme ?? {};
    return this.prevision()?.arrivees ?? (sansDate ? [{ sansDate, montant }] : []);
  });
  /** One day does not tell when the money is there. */
  protected readonly isDetaillee = computed(() => {
    const { effet } = this.prevision() ?? {};
    const [premiere, autre] = this.arrivees();
    // An awaited price stands above, with its fund.
    const isDite = !!premiere?.paye || (!!premiere?.sansDate && premiere.sansDate !== 'seuil');
    return !effet?.dates?.arrivee && !effet?.dates?.envoi && (!!autre || isDite);
  });
  /** In place of the day: the money waits for the account. */
  protected readonly isAttenteDite = computed(() =>
    this.arrivees().some(({ sansDate }) => sansDate === 'premier_compte'),
  );
  protected readonly isNaissanceAttendue = computed(() =>
    this.arrivees().some(({ sansDate }) => sansDate === 'naissance'),
  );
  protected readonly etat = computed(() => {
    const statuts = (this.lue()?.operations ?? []).map(({ statut }) => statut);
    return getEtatRecu(getSeul(statuts), !!this.relue.error());
  });

  private readonly service = inject(DemandesService);
  protected readonly charge = rxResource({ stream: () => this.service.getDemandes() });
  private readonly demandes = computed(() => (this.charge.hasValue() ? this.charge.value() : []));
  /** The amount from which withdrawals are checked, where this one reaches it. */
  private readonly seuilAtteint = computed(() =>
    getSeuilAtteint(this.prevision()?.effet.depart?.montant, this.retention()),
  );
  /** The money waits for a proof, and nobody knows where it can be sent. */
  protected readonly isManqueInconnu = computed(
    () => !!this.charge.error() && (!!this.prevision()?.isSansPapiers || !!this.seuilAtteint()),
  );
  /** The papers of an event, in a file for each employer, and the explanation of a large withdrawal. */
  protected readonly manques = computed(() => {
    const retentions = this.getDossiers(
      ({ type, referenceDS }, operation) =>
        type === 'RETENTION_DISPO' && !!referenceDS && referenceDS === operation.referenceDS,
    );
    const papiers = this.getDossiers(({ activites }, { idOpeInd }) =>
      activites.some(({ rachat }) => rachat?.idOi === idOpeInd),
    );
    const prevision = this.prevision();
    return [
      ...(prevision?.isSansPapiers ? [{ texte: getTexteManque(prevision), dossiers: papiers, seuil: 0 }] : []),
      ...(retentions.length ? [{ texte: 'retention', dossiers: retentions, seuil: this.seuilAtteint() }] : []),
    ];
  });

  /** What the saver does first. A regular withdrawal that comes twice is stopped before. */
  protected readonly premier = computed(() =>
    this.synthese()?.programme?.deja?.date ? undefined : this.manques().flatMap(({ dossiers }) => dossiers)[0],
  );

  private getDossiers(isDe: (demande: Demande, operation: Trace) => boolean) {
    return this.operations().flatMap((operation) =>
      this.demandes()
        .filter((demande) => isDe(demande, operation))
        .map(({ id }) => ({ id, nom: this.nommer(operation) })),
    );
  }
}
