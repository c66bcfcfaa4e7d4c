import {
  createEnvironmentInjector,
  EnvironmentInjector,
  type ProviderToken,
  runInInjectionContext,
  type Type,
} from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef, MatDialogState } from '@angular/material/dialog';
import { Router } from '@angular/router';
import { ArbitrageAccueilComponent } from '@app/arbitrage/accueil/arbitrage-accueil.component';
import { ArbitrageCiblesComponent } from '@app/arbitrage/cibles/arbitrage-cibles.component';
import { ArbitrageDispositifsComponent } from '@app/arbitrage/dispositifs/arbitrage-dispositifs.component';
import { ArbitrageRecapComponent } from '@app/arbitrage/recap/arbitrage-recap.component';
import { ArbitrageSourceComponent } from '@app/arbitrage/source/arbitrage-source.component';
import { PelChoixCibleComponent } from '@app/arbitrage-per/cibles/pel-choix-cible.component';
import { PelModeGestionComponent } from '@app/arbitrage-per/gestion/pel-mode-gestion.component';
import { PelRecapComponent } from '@app/arbitrage-per/recap/pel-recap.component';
import { PelChoixSourceComponent } from '@app/arbitrage-per/source/pel-choix-source.component';
import { type Prevision } from '@app/core/flux';
import { type FondsOffert, getCleFonds } from '@app/core/fonds';
import { type ContratPer } from '@app/core/individu';
import { isAchatLogement, type Pack } from '@app/core/juridique';
import { type CredentialOrSMSCode } from '@app/core/security';
import { getRaisonRepartition, type LigneRepartition, type Repartition, type Unite } from '@app/core/utils/repartition';
import { type DashboardComponent } from '@app/dashboard/dashboard.component';
import { EcheancesComponent } from '@app/dashboard/echeances/echeances.component';
import { RenteAccueilComponent } from '@app/demandes/rente/accueil.component';
import { ChoixRenteComponent } from '@app/demandes/rente/choix-rente.component';
import { RenteDocumentsComponent } from '@app/demandes/rente/documents.component';
import { RenteDonneesPersonnellesComponent } from '@app/demandes/rente/donnees-personnelles.component';
import { RenteInfosComponent } from '@app/demandes/rente/infos.component';
import { RenteInfosFiscalesComponent } from '@app/demandes/rente/infos-fiscales.component';
import { TransfertChoixComponent } from '@app/demandes/transfert-entrant/choix.component';
import { TransfertDocumentsComponent } from '@app/demandes/transfert-entrant/documents.component';
import { DetailDispositifComponent } from '@app/dispositif/detail/detail-dispositif.component';
import { PartsPiloteesComponent } from '@app/dispositif/part/parts-pilotees.component';
import { DivepAccueilComponent } from '@app/divep/accueil/divep-accueil.component';
import { DivepConsultationComponent } from '@app/divep/consultation/divep-consultation.component';
import { DivepEcheanceComponent } from '@app/divep/echeance/divep-echeance.component';
import { DivepProfilComponent } from '@app/divep/profil/divep-profil.component';
import { DivepProjetComponent } from '@app/divep/projet/divep-projet.component';
import { DivepPropositionComponent } from '@app/divep/proposition/divep-proposition.component';
import { DivepValidationComponent } from '@app/divep/validation/divep-validation.component';
import { AccueilLettreComponent } from '@app/lettres/accueil-lettre.component';
import { SaisieEcheanceComponent } from '@app/lettres/echeance/saisie/saisie.component';
import { SouhaitComponent } from '@app/lettres/echeance/souhait/souhait.component';
import { FondsLettreComponent } from '@app/lettres/fonds-lettre.component';
import { ChoixJoursComponent } from '@app/lettres/jours/choix/choix-jours.component';
import { DispositifsJoursComponent } from '@app/lettres/jours/dispositifs/dispositifs-jours.component';
import { LettreProvider } from '@app/lettres/lettre.provider';
import { PrimeDispositifsComponent } from '@app/lettres/prime/dispositifs/prime-dispositifs.component';
import { PrimeRepartitionComponent } from '@app/lettres/prime/repartition/prime-repartition.component';
import { PrimeSupportsComponent } from '@app/lettres/prime/supports/prime-supports.component';
import { RecapLettreComponent } from '@app/lettres/recap-lettre.component';
import { ReglementLettreComponent } from '@app/lettres/reglement-lettre.component';
import { RachatAccueilComponent } from '@app/rachat/accueil/rachat-accueil.component';
import { RachatAvoirsEligiblesComponent } from '@app/rachat/avoirs-eligibles/avoirs-eligibles.component';
import { DocumentsRequisComponent } from '@app/rachat/contrat/documents-requis.component';
import { PiecesJustificativesComponent } from '@app/rachat/contrat/pieces-justificatives.component';
import { RachatCoordonneesComponent } from '@app/rachat/coordonnees/coordonnees.component';
import { RachatDocumentRequisComponent } from '@app/rachat/documents/documents-requis.component';
import { RachatFrequenceComponent } from '@app/rachat/programme/frequence.component';
import { RachatMontantPercuComponent } from '@app/rachat/programme/montant-percu.component';
import { RachatCritereMontantPeriodeComponent } from '@app/rachat/programme/montant-periode.component';
import { RachatRecapProgrammeComponent } from '@app/rachat/programme/recap-programme.component';
import { RachatSouhaitEpargneComponent } from '@app/rachat/programme/souhait-epargne.component';
import { RachatRecapComponent } from '@app/rachat/recap/recap.component';
import { type Programme } from '@app/core/rachat';
import { type DejaRetire } from '@app/rachat/programme-rachat';
import { type RachatProvider } from '@app/rachat/rachat.provider';
import { RachatSaisieComponent } from '@app/rachat/saisie/saisie.component';
import { isSplitFixe } from '@app/core/versement/plans';
import { type Choix } from '@app/shared/champs/cartes-choix.component';
import { type Prevue } from '@app/shared/flux/prevue';
import { GrillePiloteComponent } from '@app/shared/fonds/grille-pilote/grille-pilote.component';
import { VersementAccueilComponent } from '@app/versement/accueil/versement-accueil.component';
import { VersementFrequenceComponent } from '@app/versement/frequence/versement-frequence.component';
import { VersementMontantsComponent } from '@app/versement/montants/versement-montants.component';
import { VersementRecapComponent } from '@app/versement/recap/versement-recap.component';
import { VersementReglementComponent } from '@app/versement/reglement/versement-reglement.component';
import { VersementSupportsComponent } from '@app/versement/supports/versement-supports.component';
import { defer, type Observable } from 'rxjs';
import { jour } from '../../demo-backend/commun/jours.ts';
import type { Tirage } from '../../demo-backend/savers/tirage.ts';
import { type Libere } from './avenir.ts';

export type Tout = 'disponible' | 'bloque';

/** The last page: what is signed there, and sent. */
export interface Signature {
  prevision: Prevue<Prevision>;
  /** The euros that were chosen, where pages have asked for them. */
  voulu?: number;
  envoyer: (prevision: never, preuve: CredentialOrSMSCode) => Observable<unknown>;
  /** Whether it is deducted from the income, where pages have asked for it. */
  deductibles?: (boolean | undefined)[];
  /** All was chosen: of what is available, or also of what is locked. */
  tout?: Tout;
  /** It tells what comes each time, and all of it. */
  isRegulier?: boolean;
  /** How long it is said to go on, and what it makes; or what keeps that from being known. */
  compte?: Programme;
  /** The day on which a regular withdrawal begins. */
  premiere?: string;
  /** Which of those before it this one is said to stop. */
  arret?: DejaRetire['arret'];
  /** The shares that were chosen, of what leaves and of what comes: by plan and fund, or "pilote". */
  vendus?: Parts;
  /** The due dates that were chosen to give money. */
  jours?: readonly string[];
  places?: readonly Parts[];
  libere?: Libere;
}
type Parts = Record<string, number>;

/** The last page of a request: it takes papers, now or later, and no proof. */
export interface Demande {
  packs: readonly Pack[];
  envoyer: (idLotUpload?: string) => Observable<unknown>;
  /** The managed plans whose risk or date it changes. */
  pilotes?: readonly string[];
  /** The contract that becomes an annuity, and what is told of its savings. */
  rente?: { contrat: ContratPer; montant?: number };
}

/** Money that a page lets a saver have: of all plans, or of one, or of a fund. */
export interface Offre {
  montant: number;
  idDispositif?: string;
  idFonds?: string;
  /** Of what is available. */
  isDisponible?: boolean;
}

/** The page says why this saver can't have what it is for. */
export class Ferme extends Error {}
/** It is open, and has nothing for this saver now: it says so, or from when on. */
export const RIEN = 'nothing for now';

/**
 * The answer of a saver to a page, by chance. It answers what holds the saver back, where the page itself has no `raison`; the
 * page leads on by its `next`, unless the answer has.
 */
type Reponse<P> = (
  page: P,
  r: Tirage,
  inject: <T>(token: ProviderToken<T>) => T,
  offrir: (offre: Offre) => void,
) => string | Signature | Demande | void | Promise<string | Demande | void>;

const pages = new Map<unknown, Reponse<never>>();
const page = <P>(type: Type<P>, repondre: Reponse<P>) => void pages.set(type, repondre);

export const repondreA = (page: object) => pages.get(page.constructor) as Reponse<object> | undefined;

/** What differs has to read differently. */
function distinguer(textes: readonly (string | undefined)[][]) {
  const lus = textes.map((texte) => texte.filter(Boolean).join(', '));
  const double = lus.find((texte, i) => lus.indexOf(texte) < i);
  if (double) throw new Error(`Two choices read "${double}"`);
}

const choisir = (choix: readonly Choix[], r: Tirage) => {
  distinguer(choix.map(({ text, detail }) => [text, detail]));
  const ouverts = choix.filter(({ blockProfilKey }) => !blockProfilKey);
  if (!ouverts.length) throw new Ferme(choix.at(0)?.blockProfilKey ?? 'no choice');
  return r.un(ouverts).valeur;
};

/** Shares an amount out over some lines; the last one takes the rest. */
function repartir(
  total: number,
  lignes: readonly LigneRepartition[],
  r: Tirage,
  unite: Unite = 'euros',
  isEnPart = false,
): Repartition {
  distinguer(lignes.map(({ libelle, groupe, detail }) => [libelle, groupe, detail]));
  const prises = r.quelques(lignes, r.un([1, 1, 2, 3]));
  const pas = unite === 'jours' ? 0.5 : 0.01;
  let reste = isEnPart ? 100 : total;
  const parts = prises.map(({ cle, min = pas }, i) => {
    const part =
      i === prises.length - 1 ? reste : Math.min(reste, Math.max(min, Math.floor((reste * r.nombre()) / pas) * pas));
    reste = Math.round((reste - part) * 100) / 100;
    return [cle, Math.round(part * 100) / 100] as const;
  });
  const choisie: Repartition = {
    unite: isEnPart ? 'pourcentage' : unite,
    lignes: Object.fromEntries(parts.filter(([, part]) => part)),
  };
  // A saver who is told the least or the most that a line takes gives all to one that takes it.
  const seule = lignes.find(({ min = 0, max = total }) => min <= total && total <= max);
  return seule && getRaisonRepartition(total, choisie, lignes) ? { unite, lignes: { [seule.cle]: total } } : choisie;
}

/** Funds are also asked for in percent. */
const repartirFonds = (total: number, lignes: readonly LigneRepartition[], r: Tirage) =>
  repartir(total, lignes, r, 'euros', lignes.length > 1 && r.parfois(25));

/** A piloted plan stands with its name in the place of its funds. */
const toLignes = (fonds: readonly FondsOffert[], pilotes: readonly { idDispositif: string }[] = []) =>
  fonds.map((f): LigneRepartition => ({
    cle: getCleFonds(f),
    libelle: pilotes.some((plan) => plan.idDispositif === f.idDispositif) ? `${f.idDispositif}` : f.libelleFonds,
    groupe: f.groupe,
    min: f.min,
    max: f.max,
  }));

/** What was chosen of some funds, which their plans name too. */
const toParts = ({ lignes }: Repartition): Parts =>
  Object.fromEntries(Object.entries(lignes).map(([cle, part]) => [cle.replace('-', '/'), part]));

// Home

/** The home, with the pages that it leads to. */
export function lireAccueil(p: DashboardComponent, offrir: (offre: Offre) => void) {
  const maintenant = p['disponibilites']().find(({ quand }) => quand === 'maintenant')?.total ?? 0;
  offrir({ montant: maintenant - p['demande'](), isDisponible: true });
  return {
    ordres: p['operations']().map((ordre) => `/${ordre}`),
    plans: (p['cartes']() ?? []).map(({ codeDispositifMetier }) => `/dispositif/${codeDispositifMetier}`),
  };
}
page(EcheancesComponent, (p, _r, _inject, offrir) => {
  const maintenant = p['disponibilites']()?.find(({ quand }) => quand === 'maintenant');
  offrir({ montant: maintenant ? maintenant.total - p['demande'](maintenant) : 0, isDisponible: true });
  return RIEN;
});
page(DetailDispositifComponent, async (p, _, inject) => {
  const provider = p['provider'];
  if (!provider.carte()) throw new Ferme('no plan');
  if (!provider.isConseillable()) return RIEN;
  await inject(Router).navigateByUrl(`/divep?code=${provider.code()}`);
  return '';
});

// Payments

page(VersementAccueilComponent, (p, r) => {
  if (p['motifs']().length) throw new Ferme(p['motifs']()[0]);
  if (p['offre'].fermetures().length) return RIEN;
  p['provider'].flux.repondre({ type: choisir(p['choix'](), r) as 'versement-es' });
  return '';
});
page(VersementFrequenceComponent, (p, r) => {
  p['idEntreprise'].set(r.un(p['employeurs']).idEntreprise);
  p['periodicite'].set(r.un(p['periodicites']));
  p['choisir'](choisir(p['choix'](), r));
});
page(VersementMontantsComponent, (p, r) => {
  // The page before asks how often.
  if ('rythmes' in (p['refus']() ?? {})) return RIEN;
  const saisies = p['saisies']();
  if (!saisies.length) throw new Ferme('no plan');
  for (const { plan } of saisies) p['changer'](plan, { montant: undefined });
  const premiere = r.un(saisies);
  const autres = saisies.filter(({ plan }) => plan !== premiere.plan && !plan.isContrat && !premiere.plan.isContrat);
  for (const { plan, choix, minimum } of [premiere, ...r.quelques(autres, r.un([0, 0, 1, 2]))]) {
    // A contract has bounds of its own, and tells them.
    const montant = isSplitFixe(plan) ? r.euros(90, 2000) : r.euros(minimum, Math.max(minimum, 15_000));
    p['changer'](plan, { montant, deductible: choix.length ? r.un(choix) : undefined });
  }
  return '';
});
page(VersementSupportsComponent, (p, r) => {
  const { montant } = p['choisi']()!;
  const lignes = toLignes(p['fonds']());
  p['repartition'].set(repartirFonds(montant, lignes, r));
  return getRaisonRepartition(montant, p['repartition'](), lignes);
});
page(VersementReglementComponent, (p, r) => {
  p['choisir'](choisir(p['choix'](), r));
  if (p['jours']().length) p['choisirJour'](r.un(p['jours']()));
});
page(VersementRecapComponent, (p) => ({
  prevision: p['prevision'],
  voulu: p['provider'].montant(),
  deductibles: p['provider'].reponses().montants?.map(({ deductible }) => deductible),
  places: Object.values(p['provider'].reponses().supports ?? {}).map(toParts),
  envoyer: p['envoi'].envoyer,
}));

// Withdrawals

page(RachatAccueilComponent, async (p, r, _, offrir) => {
  if (p['toutPris']()) return RIEN;
  const empechement = p['provider'].situation.empechement();
  if (empechement) throw new Ferme(empechement);
  offrir({ montant: p['disponible'](), isDisponible: true });
  const contrats = p['provider'].demandeContrat.rente() ? [] : p['contrats']();
  const evenements = p['fermes']() ? [] : p['groupes']();
  const cas = evenements.flatMap(({ code, cas }) => cas.map((un) => ({ ...un, code })));
  const debloquerContrat = async () => {
    const { contrat, groupes } = r.un(contrats);
    const { code, idSousMotif } = r.un(groupes.flatMap(({ code, cas }) => cas.map((un) => ({ ...un, code }))));
    p['ouvert'].set(contrat.idContrat + code);
    await p['partir']({ parcours: 'CONTRAT', idSousMotif, date: jour(-18), idContrat: contrat.idContrat });
    return '';
  };
  if (contrats.length && r.parfois(50)) return debloquerContrat();
  if (p['disponible']() > 0 && !(cas.length && r.parfois(40))) {
    await p['partir']({ parcours: 'DISPO' });
    return '';
  }
  // One event frees what another does not.
  // The purchase of a home is taxed, and can be paid to a notary.
  const achat = cas.find(({ codeSousMotif }) => isAchatLogement(codeSousMotif));
  for (let i = cas.indexOf(achat && r.parfois(25) ? achat : r.un(cas)), reste = cas.length; reste; i++, reste--) {
    const { code, idSousMotif } = cas[i % cas.length];
    p['ouvert'].set(code);
    // Who leaves an employer names it.
    const idEnt = code === 'SORTIE_ENTREPRISE' ? r.un(p['entreprises']()).idEntreprise : '';
    await p['partir']({ parcours: 'TOTAL', idSousMotif, date: jour(-18), idEnt });
    if (!p['vide']()) return '';
  }
  if (p['disponible']() > 0) {
    await p['partir']({ parcours: 'DISPO' });
    return '';
  }
  // Who reads that no event frees savings still has a contract.
  if (contrats.length) return debloquerContrat();
  // Orders under way may have taken what events would free.
  const isPris = p['provider'].situation.operations().length > 0;
  // What nobody can withdraw says why.
  if (p['contrats']().length || p['nonEligible']() > 0 || p['fermes']() || isPris) return RIEN;
  throw new Ferme('nothing can be taken out');
});
page(RachatFrequenceComponent, (p, r) => {
  p['choisi'].set(r.un(['PONCTUEL', 'PROGRAMME']));
  p['periodicite'].set(r.un(p['periodicites']()));
  p['idEnt'].set(r.un(p['entreprises']()).idEnt);
  p['choisirEpargne'](r.un(p['epargnes']()) ?? '');
  p['choisirMois'](r.un(p['mois']()));
  // Who reads that there is not enough for more takes it once.
  if (p['manque']()) p['choisi'].set('PONCTUEL');
});
page(RachatSouhaitEpargneComponent, async (p, r) => {
  const sources = p['provider'].programme.sources().filter(({ isTropPeu }) => !isTropPeu);
  if (sources.length) p['provider'].flux.repondre({ source: r.un(sources).source });
  if (sources.length) await p['provider'].chemin.avancer();
  return sources.length ? '' : 'no savings can be chosen';
});
page(RachatCritereMontantPeriodeComponent, (p, r, _, offrir) => {
  offrir({ montant: p['epargne'], isDisponible: true });
  p['type'].set(p['dernieres'].length ? r.un(['montant', 'periode'] as const) : 'montant');
  p['montant'].set(r.parfois(30) ? p['epargne'] : r.euros(p['minimum'], p['epargne']));
  if (p['dernieres'].length) p['echeances'].set(r.un(p['dernieres']).n);
});
page(RachatMontantPercuComponent, (p, r) => p['montant'].set(r.euros(p['min'](), p['max']())));
page(RachatRecapProgrammeComponent, (p) => ({
  prevision: p['prevision'],
  envoyer: p['envoyer'],
  isRegulier: true,
  compte: p['compte'](),
  premiere: p['premiere'],
  arret: p['programme']().deja?.arret,
}));
page(RachatAvoirsEligiblesComponent, async (p) => void (await p['provider'].chemin.avancer()));
page(RachatDocumentRequisComponent, (p) => p['envoi']());
page(RachatSaisieComponent, (p, r, _, offrir) => {
  p['choisir'](choisir(p['offres'](), r) as 'TOTAL');
  if (p['choix']() !== 'PARTIEL') return;
  if (p['peutGarderDispo']()) p['garderDispo'](r.parfois(30));
  distinguer(p['lignesSaisies']().map(({ libelle, groupe, pilotage }) => [libelle, groupe, pilotage]));
  for (const { plan, fonds, max } of p['lignes']()) {
    offrir({ montant: max, idDispositif: plan.idDispositif, idFonds: fonds?.idFonds });
  }
  const lignes = r.quelques(p['lignes'](), r.un([1, 2, 3, 4]));
  const montants = lignes.map(({ cle, max }) => [cle, r.parfois(25) ? max : r.euros(Math.min(0.01, max), max)]);
  p['repartition'].set({ unite: 'euros', lignes: Object.fromEntries(montants) });
});
page(RachatCoordonneesComponent, (p, r) => {
  const isNotaire = p['provider'].deblocages.isNotairePossible() && r.parfois(60);
  p['mode'].set(isNotaire ? 'NOTAIRE' : 'PRELEV');
});
function getLibere(provider: RachatProvider): Libere | undefined {
  const { situation, deblocages, reponses } = provider;
  const { depart } = reponses();
  const { plans = [] } = deblocages.getEvenement(depart, situation.plans() ?? []) ?? {};
  if (depart?.parcours !== 'TOTAL') return undefined;
  return {
    evenement: depart,
    plans: plans.map(({ idDispositif }) => idDispositif),
    enMouvement: provider.getEnMouvement(),
  };
}
page(RachatRecapComponent, (p) => ({
  libere: getLibere(p['provider']),
  prevision: p['prevision'],
  voulu: p['provider'].reponses().retrait?.voulu,
  tout:
    p['provider'].reponses().retrait?.choix === 'TOTAL'
      ? p['provider'].eligibles.avoirs() === 'DISPO'
        ? 'disponible'
        : 'bloque'
      : undefined,
  vendus:
    p['provider'].reponses().retrait?.choix === 'PARTIEL' ? p['provider'].reponses().retrait?.montants : undefined,
  envoyer: p['provider'].envoyer,
}));

// Requests

page(DocumentsRequisComponent, async (p) => void (await p['provider'].chemin.avancer()));
page(PiecesJustificativesComponent, (p) => ({
  packs: p['provider'].deblocages.base()!.listePacks,
  envoyer: p['envoyer'],
}));

page(RenteAccueilComponent, async (p, r) => {
  if (!p['choix']().length) throw new Ferme('no contract');
  p['choisir'](r.un(p['choix']()).valeur);
  // With several contracts nobody knows which one an open request is about.
  if (p['provider'].enCours() || p['raison']() === 'raison_vide') return RIEN;
  await p['provider'].chemin.avancer();
  return '';
});
page(RenteInfosComponent, async (p) => void (await p['provider'].chemin.avancer()));
page(RenteInfosFiscalesComponent, (p, r) => p['repondre']({ flagResFisc: r.parfois(20), flagAdherentCfe: false }));
page(ChoixRenteComponent, (p, r) => {
  const offertes = p['periodicites'].hasValue() ? p['periodicites'].value() : [];
  p['repondre']({ flagReversion: r.parfois(50), ...(offertes.length && { periodicite: r.un(offertes).nom }) });
});
page(RenteDonneesPersonnellesComponent, async (p) => void (await p['provider'].chemin.avancer()));
page(RenteDocumentsComponent, (p) => {
  const [base, contrat] = [p['base'](), p['provider'].contrat()!];
  const rente = { contrat, montant: p['provider'].getEpargne(contrat) };
  return base ? { packs: base.listePacks, envoyer: p['provider'].envoyer, rente } : 'the papers are still to come';
});

page(TransfertChoixComponent, (p, r) => {
  if (!p['destinations']().length) throw new Ferme('nothing can be brought');
  p['vers'].set(r.un(p['destinations']()).valeur);
  // With several contracts nobody knows which one becomes an annuity.
  if (p['rente']()) return RIEN;
  if (p['isVersContrat']()) p['idContrat'].set(r.un(p['contrats']()).valeur);
  else p['motif'].set(r.un(p['motifs']()).valeur);
  return '';
});
page(TransfertDocumentsComponent, (p) => {
  const base = p['base']();
  return base ? { packs: base.listePacks, envoyer: p['envoyer'] } : 'the papers are still to come';
});

/** Its dialog shows first what will change. */
page(PartsPiloteesComponent, async (p, r, inject) => {
  if (!p['provider'].carte()) throw new Ferme('no plan');
  if (!p['canModify']()) return RIEN;
  const dialogue = createEnvironmentInjector(
    [
      { provide: MAT_DIALOG_DATA, useValue: { plans: p['plans']() } },
      { provide: MatDialogRef, useValue: { close: () => undefined, getState: () => MatDialogState.OPEN } },
    ],
    inject(EnvironmentInjector),
  );
  const grille = runInInjectionContext(dialogue, () => new GrillePiloteComponent());
  grille['profil'].set(r.un(grille['grilles']).profilDeRisque);
  if (!grille['isGestionProfilee']) {
    grille['mois'].set(r.un(grille['listMonths']).value);
    grille['annee'].set(r.un(grille['listYear'].slice(1, 30)));
  }
  // It is so already.
  if (grille['raison']()) return RIEN;
  const changer = async () => {
    await grille['onSubmit'](new Event('submit'));
    await grille['onSubmit'](new Event('submit'));
    const echec = grille['echec']();
    if (echec) throw new Error(echec.key);
  };
  return {
    packs: [],
    envoyer: () => defer(changer),
    pilotes: p['plans']().map(({ idDispositif }) => idDispositif),
  };
});

// Switches

page(ArbitrageAccueilComponent, (p, r) => {
  const empechement = p['provider'].empechement();
  // The back end alone knows where money can go.
  if (empechement === 'rien') return RIEN;
  if (empechement) throw new Ferme(empechement);
  if (p['choix']().every((choix: Choix) => choix.blockProfilKey?.endsWith('en_cours'))) return RIEN;
  p['cle'].set(choisir(p['choix'](), r));
  return '';
});
page(ArbitrageSourceComponent, async (p, r, _, offrir) => {
  p['jours'].set([]);
  for (const { ligne, arbitrable } of p['lignes']()) {
    offrir({ montant: arbitrable, idDispositif: ligne.idDispositif, idFonds: ligne.idFonds });
  }
  if (p['rien']()) return RIEN;
  const lignes = p['lignes']().filter(({ arbitrable, cibles }) => arbitrable && cibles);
  if (!lignes.length) throw new Ferme('nothing can be chosen');
  const dates = p['dates']();
  if (dates.length > 1 && r.parfois(30)) p['changeDate'](r.un(dates), { checked: false });
  await p['choisir'](r.un(lignes).ligne);
  if (!r.parfois(40)) p['saisir'](r.euros(p['minimum'](), p['arbitrable']()));
  return '';
});
page(ArbitrageDispositifsComponent, (p, r) => p['repartition'].set(repartir(p['montant'], p['lignes'], r)));
page(ArbitrageCiblesComponent, async (p, r, inject) => {
  const { cibles, depart } = p['provider'];
  const isSurPlace = p['cible']()?.code === depart()?.dispositifs.at(0)?.codeDispositifMetier;
  if (isSurPlace && cibles().length > 1 && r.parfois(40)) {
    await inject(Router).navigateByUrl('/arbitrage/choix-dispositif');
    return '';
  }
  const lignes = toLignes(p['fonds']());
  p['repartition'].set(repartirFonds(p['montant'](), lignes, r));
  const raison = getRaisonRepartition(p['montant'](), p['repartition'](), lignes);
  p['next'](raison);
  return raison;
});
page(ArbitrageRecapComponent, (p) => {
  const { source, cibles = {} } = p['provider'].reponses();
  return {
    prevision: p['prevision'],
    voulu: source?.montant,
    tout: source?.isTout && !source.echeances.length ? 'bloque' : undefined,
    jours: source?.echeances,
    vendus: source && { [`${source.idDispositif}/${source.idFonds ?? 'pilote'}`]: 1 },
    places: Object.values(cibles).map(toParts),
    envoyer: p['provider'].envoyer,
  };
});

page(PelModeGestionComponent, (p, r) => {
  if (!p['modes']().length) return 'no mode has come';
  p['choisirMode'](r.un(p['modes']()).codeInvestissement);
  if (p['types']().length) p['choisirType'](r.un(p['types']()).valeur);
  if (p['profils']().length) p['choisirProfil'](r.un(p['profils']()).valeur);
  return '';
});
page(PelChoixSourceComponent, (p, r) => {
  if (!p['supports']().length) return RIEN;
  p['choisir'](r.un(p['supports']()));
  p['pourcentage'].set(r.entier(1, 100));
  return '';
});
page(PelChoixCibleComponent, (p, r) => p['saisie'].set(repartir(100, p['lignes'](), r, 'pourcentage')));
page(PelRecapComponent, (p) => ({ prevision: p['prevision'], envoyer: p['provider'].envoyer }));

// Letters

const repondrePlans = async ({ reponse, parcours }: LettreProvider, r: Tirage, unite: Unite = 'euros') => {
  const repartition = repartir(reponse.aPlacer(), reponse.lignes(), r, unite);
  const raison = getRaisonRepartition(reponse.aPlacer(), repartition, reponse.lignes());
  if (raison) return raison;
  reponse.repondrePlans(repartition.lignes);
  await parcours.avancer();
  return '';
};
const repondreFonds = async ({ reponse, parcours }: LettreProvider, r: Tirage) => {
  const ouverte = parcours.ouverte()!;
  const total = reponse.getMontant(ouverte.cle);
  const lignes = toLignes(reponse.getOfferts(ouverte), ouverte.pilotes);
  const choisie = () => (total ? repartirFonds(total, lignes, r) : repartir(100, lignes, r, 'pourcentage'));
  const proposee = reponse.getRepartition(ouverte);
  const repartition = r.parfois(50) || getRaisonRepartition(total, proposee, lignes) ? choisie() : proposee;
  const raison = getRaisonRepartition(total, repartition, lignes);
  if (raison) return raison;
  reponse.repondreFonds(ouverte, repartition);
  await parcours.avancer();
  return '';
};

page(AccueilLettreComponent, async (p) => {
  if (!p['provider'].parcours.canRepondre()) throw new Ferme('the letter takes no answer');
  await p['provider'].commencer();
});
page(PrimeRepartitionComponent, (p, r) => p['recu'].set(r.un([0, r.euros(0.01, p['provider'].montant()), 1e6])));
page(PrimeDispositifsComponent, (_, r, inject) => repondrePlans(inject(LettreProvider), r));
page(PrimeSupportsComponent, (_, r, inject) => repondreFonds(inject(LettreProvider), r));
page(ChoixJoursComponent, (p, r) => {
  p['changerJours'](r.entier(0, p['provider'].maximum() * 2) / 2);
  p['joursAbd'].set(r.entier(0, p['provider'].maximumAbd() * 2) / 2);
  if (!p['jours']() && !p['joursAbd']()) p['changerJours'](p['provider'].maximum());
});
page(DispositifsJoursComponent, (_, r, inject) => repondrePlans(inject(LettreProvider), r, 'jours'));
page(SouhaitComponent, (p, r) => p['recu'].set(r.un([0, r.euros(0.01, p['provider'].montant())])));
page(SaisieEcheanceComponent, (_, r, inject) => repondrePlans(inject(LettreProvider), r));
page(FondsLettreComponent, (_, r, inject) => repondreFonds(inject(LettreProvider), r));
page(ReglementLettreComponent, async (p) => {
  const raison = p['provider'].paiement!.raison();
  if (!raison) await p['provider'].parcours.avancer();
  return raison;
});
page(RecapLettreComponent, (p, _, inject) => ({
  prevision: p['prevision'],
  places: Object.values(inject(LettreProvider).reponse.reponses().fonds ?? {}).map(toParts),
  envoyer: p['envoyer'],
}));

// Advice

page(DivepAccueilComponent, async (p, r) => {
  if (p['provider'].motif()) throw new Ferme(p['provider'].motif());
  p['provider'].choisirCarte(choisir(p['choix'](), r));
  if (p['resultat'].isLoading()) return 'the amount is still to come';
  if (p['raison']() || p['montant']() === 0) return RIEN;
  await p['continuer']();
  return '';
});
page(DivepConsultationComponent, async (p, _, inject) => {
  const [carte] = p['cartes']();
  if (!carte || p['provider'].getRaison(carte)) return RIEN;
  p['provider'].modifier(carte);
  await inject(Router).navigateByUrl('/divep/projet');
  return '';
});
page(DivepProjetComponent, (p, r) => p['provider'].flux.repondre({ projet: choisir(p['choix'](), r) }));
page(DivepEcheanceComponent, (p, r) => p['choisirDuree'](r.un(p['durees'])));
page(DivepProfilComponent, (p, r) => {
  p['provider'].choisirProfil(choisir(p['choix'](), r));
  return p['provider'].raisonProfil();
});
page(DivepPropositionComponent, () => undefined);
page(DivepValidationComponent, (p) => ({
  prevision: p['prevision'],
  voulu: p['provider'].reponses().proposition?.montant,
  envoyer: p['provider'].envoyer,
}));
