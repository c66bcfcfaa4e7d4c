import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { type EffetOrdre } from '@app/core/flux';
import { getDettesPayees, type Operation } from '@app/core/operation';
import { cleSeuil, getLignes, type LigneRachat } from '../ordre';
import { getReste, getSomme } from '@app/core/utils/money';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { PhraseSeuilComponent } from '@app/shared/flux/phrase-seuil.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { MessagesComponent } from '@app/shared/messages/messages.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { getArrivee, getRaisonPrevision, getReglementsSimules, type Prevision } from '../rachat.provider';
import { tagRachat } from '../tag';
import { RachatProvider } from '../rachat.provider';

/** What arrives, where, when, and what the withdrawal costs. */
@Component({
  selector: 'app-rachat-recap',
  imports: [
    AttenteComponent,
    EffetOrdreComponent,
    EtapeComponent,
    FormatPipe,
    MessagesComponent,
    PhraseSeuilComponent,
    PriceDirective,
    RouterLink,
    TradComponent,
  ],
  templateUrl: './recap.component.html',
  styles: `
    .montant--total {
      margin: var(--e1) 0;
    }
    .arrivees {
      display: grid;
      gap: var(--e1);
      margin: 0;
      padding: 0;
      list-style: none;
    }
    .arrivees li {
      display: flex;
      justify-content: space-between;
      gap: var(--e3);
    }
    .fonds {
      flex: 1 1 10rem;
    }
    .total {
      font-weight: 650;
    }
  `,
})
export class RachatRecapComponent {
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('recapitulatif');

  protected readonly resultat = rxResource({
    stream: () => this.provider.prevoir(),
  });
  protected readonly vue = computed(() => {
    if (!this.resultat.hasValue()) return undefined;
    const prevision = this.resultat.value();
    const { simulation, recu, suivis } = prevision;
    const operations = simulation.operationsIndividuellesDto;
    return {
      net: recu,
      effet: this.getEffet(prevision),
      employeur: getPartEmployeur(operations),
      prix: getJoursPrix(operations),
      isRetenu: suivis.some(({ isRetenu }) => isRetenu),
      arrivee: getArrivee(suivis),
    };
  });

  private getEffet({ simulation, recu, suivis }: Prevision): EffetOrdre {
    const { montantNet, operationsIndividuellesDto: operations } = simulation;
    const vendu = getSomme(operations.map(({ montantBrut }) => montantBrut));
    const frais = getSomme(
      operations
        .flatMap((operation) => operation.frais ?? [])
        .filter(({ type }) => type !== 'TAXES')
        .map(({ montantTTC }) => montantTTC),
    );
    const ventes = operations.flatMap(({ instructions = [] }) =>
      instructions.map(({ dateVlExecution = '' }) => dateVlExecution),
    );
    const arrivee = getArrivee(suivis);
    const employeur = getPartEmployeur(operations);
    const isCompte = !this.provider.isPayeParEmployeur() && !this.provider.isNotaire() && !!this.provider.compte();
    return {
      depart: {
        type: 'vente',
        montant: vendu,
        libelle: this.blocs()
          .map(({ carte }) =>
            this.provider.isMultiEntreprise() ? `${carte.libelle} (${carte.entreprise})` : carte.libelle,
          )
          .join(', '),
      },
      // What is sold is always accounted for.
      prelevements: Math.max(0, getReste(vendu, [montantNet, frais])),
      frais,
      dettes: getDettesPayees({ reglements: getReglementsSimules(operations) }),
      ...(this.isDeduit() && { impots: 'rachat#ui.page.rachat.recap.impot_ajoute' }),
      arrivees: [
        ...(isCompte
          ? [
              {
                type: 'compte' as const,
                montant: getReste(recu, [employeur?.montant]),
                libelle: this.provider.compteMasque(),
              },
            ]
          : []),
        ...(employeur ? [{ type: 'employeur' as const, montant: employeur.montant, libelle: employeur.nom }] : []),
      ],
      dates: {
        vente: ventes.every(Boolean) && !this.provider.isSansPapiers() ? ventes.sort().at(-1) : undefined,
        ...(isCompte && !arrivee?.reste && { arrivee: arrivee?.jour }),
      },
      annulable: 'avant_vente',
    };
  }

  protected readonly blocs = computed(() =>
    this.provider
      .cartes()
      .map((carte) => ({ carte, lignes: carte.plans.flatMap((plan) => getLignes(plan, this.provider.retrait())) }))
      .filter(({ lignes }) => lignes.length),
  );
  protected readonly isDeduit = computed(() =>
    this.provider
      .plans()
      .some((plan) => plan.naturePoche === 'VVDF' && getLignes(plan, this.provider.retrait()).length > 0),
  );
  /** One for each fund, also when it sells two kinds of holding. */
  protected readonly seuils = computed(() =>
    this.blocs().flatMap(({ carte, lignes }) =>
      carte.plans.flatMap((plan) =>
        plan.fonds.flatMap((fonds) => {
          const cle = cleSeuil(plan.idDispositif, fonds.idFonds);
          const seuil = this.provider.getSeuil(plan, fonds);
          const isVendu = lignes.some(({ idDispositif, idFonds }) => cleSeuil(idDispositif, idFonds) === cle);
          return seuil && isVendu ? { cle, libelle: fonds.libelleFonds, seuil } : [];
        }),
      ),
    ),
  );
  /** Why no day can be promised. */
  protected readonly sansDate = computed(() => {
    if (this.provider.isSansPapiers()) return 'arrivee_papiers';
    return this.provider.attente() ? 'arrivee_seuil' : 'arrivee_inconnue';
  });
  protected readonly destination = computed(() => {
    if (this.provider.isPayeParEmployeur()) return 'employeur';
    if (this.provider.isNotaire()) return 'notaire';
    return this.provider.compte() ? 'compte' : 'cheque';
  });
  protected readonly dettes = computed(() => getSomme(this.provider.dettes().map(({ montant }) => montant)));
  protected readonly isPartiel = computed(() => this.provider.retrait().choix === 'PARTIEL');

  /** Nothing has a price day while it waits for papers or for a price. */
  protected getJourPrix({ idFonds, avoirs, seuil }: LigneRachat) {
    const isEnAttente = !!seuil || (avoirs === 'INDISPO' && this.provider.isSansPapiers());
    return isEnAttente ? undefined : this.vue()?.prix.get(idFonds);
  }
  protected totalOf = (lignes: LigneRachat[]) => getSomme(lignes.map(({ montant }) => montant));
  protected readonly raison = computed(() => getRaisonPrevision(this.resultat));
}

/** What employers pay themselves, beside what arrives on the account. */
function getPartEmployeur(operations: Operation[]) {
  const payes = getReglementsSimules(operations).filter(({ type }) => type === 'ENTPAY');
  const noms = [...new Set(payes.map(({ nomBeneficiaire }) => nomBeneficiaire))];
  return payes.length ? { nom: noms.join(', '), montant: getSomme(payes.map(({ montant }) => montant)) } : undefined;
}

/** The day whose price counts, for funds that have none every day. */
const getJoursPrix = (operations: Operation[]) =>
  new Map(
    operations
      .flatMap(({ instructions = [] }) => instructions)
      .filter(({ periodVLFonds, dateVlExecution }) => dateVlExecution && periodVLFonds?.toLowerCase() !== 'quotidien')
      .map(({ idFonds, dateVlExecution }) => [idFonds, dateVlExecution]),
  );
