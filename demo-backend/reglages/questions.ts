import { sansAccents } from '../commun/sans-accents.ts';
import { PARAMETRES } from './parametres.ts';

/** An article of the knowledge base, with the topics that ask for it; without any it is found by its words. */
interface Article {
  id: string;
  topics?: RegExp;
  name: string;
  content: string;
  /** What else savers call it, when they search. */
  mots?: string;
  /** Other articles, by id. */
  voirAussi?: string[];
  /** The theme under which the article stands. */
  theme: string;
  /** It says nothing of retirement contracts. */
  isSansContrat?: true;
}

const lien = (page: string, texte: string) => `<p><a href="/#/${page}">${texte}</a></p>`;

const { 'MONTANT-MIN-RACHAT-PROG': PAR_MOIS } = PARAMETRES;

/** The knowledge base: what savers ask. Each answer is true for all of them, or says for whom. */
export const QUESTIONS: Article[] = [
  {
    id: 'quand',
    theme: 'disponible',
    topics: /WEB|PLAN|_D_|_REMB_|_AMED_/,
    name: 'Quand puis-je retirer mon argent ?',
    content: `<p>Dans un PEE, chaque somme est bloquée environ 5 ans à partir du jour où elle est placée. L'argent de la retraite est disponible quand vous y partez. Les contrats de retraite sont alors payés en rente, ou en une fois pour certains.</p><p><button type="button" class="bouton bouton--lien" data-toggle="collapse" data-target="#plus-tot" aria-expanded="false">Et avant ?</button></p><p id="plus-tot" class="collapse">Certains événements permettent de retirer plus tôt l'argent du PEE : mariage ou Pacs, troisième enfant, divorce avec la garde d'un enfant, achat de logement, invalidité, départ de l'entreprise… Pour la retraite, les cas sont plus rares.</p>${lien('dashboard/echeances', 'Voir mes dates')}`,
    mots: 'retirer retrait récupérer débloquer bloqué disponible disponibilité échéance sortir rachat racheter clôturer fermer supprimer',
    voirAussi: ['evenements', 'depart'],
  },
  {
    id: 'arrivee',
    theme: 'disponible',
    name: "Quand l'argent arrive-t-il sur mon compte ?",
    content: `<p>En général, une à deux semaines après votre demande. Le jour prévu est écrit avant que vous confirmiez, puis sur l'accueil. S'il faut d'abord vérifier un justificatif ou un nouveau compte, le jour est connu ensuite. Pour un contrat de retraite, nous vous l'écrivons.</p><p>S'il manque un justificatif, l'argent attend : l'accueil vous dit lequel envoyer.</p>${lien('operations', 'Voir où en est ma demande')}`,
    mots: 'délai virement retard attendre attente combien de temps reçois recevoir pas reçu paiement payé retrait',
    voirAussi: ['suivre', 'compte'],
  },
  {
    id: 'mensuel',
    theme: 'disponible',
    isSansContrat: true,
    topics: /_REMB_VEK/,
    name: "Puis-je recevoir de l'argent tous les mois ?",
    content: `<p>Oui, quand vous êtes à la retraite ou en âge d'y partir, si votre entreprise le permet. La même somme vous est payée chaque mois ou chaque année : ${PAR_MOIS} € par mois au moins.</p><p>Dans « Retirer », choisissez « Régulièrement ». Vous pouvez arrêter quand vous voulez, dans votre profil. Pour changer de montant, commencez d'abord le nouveau retrait, puis arrêtez l'ancien. Il n'y a pas de pause : arrêtez ce retrait, puis commencez-en un autre plus tard.</p><p>Un contrat de retraite est payé autrement : en rente.</p>${lien('rachat', "Retirer de l'argent")}${lien('profil/operations?type=retrait', 'Voir mes retraits réguliers')}`,
    mots: 'retrait mensuel mensuelle retraits réguliers régulier régulièrement programmé mensualité revenu complément de retraite arrêter suspendre pause changer montant',
    voirAussi: ['rente', 'capital'],
  },
  {
    id: 'justificatifs',
    theme: 'deblocage',
    topics: /WEB|_REMB_/,
    name: "Quels justificatifs faut-il pour retirer l'argent plus tôt ?",
    content: `<p>Ils dépendent de la raison : un acte de mariage, un compromis de vente. La vidéo montre où les envoyer.</p><video data-video-id="deblocage"></video>${lien('info-utiles/deblocages', 'Voir tous les cas, et leurs justificatifs')}`,
    mots: 'documents pièces papiers envoyer retrait anticipé déblocage débloquer',
    voirAussi: ['quand'],
  },
  {
    id: 'evenements',
    theme: 'deblocage',
    name: "Quels événements débloquent l'argent avant sa date ?",
    content: `<p><strong>PEE :</strong> mariage ou Pacs, troisième enfant, divorce avec garde d'enfant, achat, agrandissement ou rénovation du logement, voiture ou vélo électrique, création d'entreprise, fin du contrat de travail, aide à un proche, violences conjugales.</p><p><strong>Toute votre épargne :</strong> invalidité, surendettement, décès du conjoint ou du partenaire de Pacs.</p><p><strong>Épargne retraite :</strong> fin des allocations de chômage et, selon le plan, achat du logement ou liquidation de votre propre entreprise.</p>${lien('info-utiles/deblocages', 'Voir tous les cas, et leurs justificatifs')}`,
    mots: 'cas de déblocage anticipé naissance bébé enceinte adoption enfant mariage marier Pacs pacser handicap invalidité invalide maladie malade dettes surendettement surendettée véhicule urgence besoin',
    voirAussi: ['justificatifs', 'logement', 'divorce', 'veuvage', 'chomage'],
  },
  {
    id: 'logement',
    theme: 'deblocage',
    name: 'Puis-je retirer mon argent pour acheter un logement ?',
    content: `<p>Oui, si ce sera votre résidence principale : l'argent du PEE, du PERCO et du PER collectif. Seules restent bloquées les cotisations obligatoires. Faites la demande dans les six mois qui suivent le compromis de vente.</p><p>Pour un contrat de retraite, cela dépend du contrat : « Retirer » montre les événements qui le débloquent.</p>${lien('rachat', "Retirer de l'argent")}`,
    mots: 'maison appartement achat immobilier résidence principale compromis notaire construire construction travaux agrandir agrandissement',
    voirAussi: ['justificatifs'],
  },
  {
    id: 'divorce',
    theme: 'deblocage',
    name: 'Je me sépare : puis-je retirer mon argent ?',
    content: `<p>Oui, celui du PEE, si un enfant habite chez vous, tout le temps ou en garde alternée. Vous avez six mois à partir du jugement. L'épargne retraite, elle, reste bloquée.</p>${lien('rachat', "Retirer de l'argent")}`,
    mots: "je suis divorcée divorcer divorce séparation séparée rupture de Pacs garde d'enfant jugement",
    voirAussi: ['justificatifs'],
  },
  {
    id: 'veuvage',
    theme: 'deblocage',
    topics: /RENTE/,
    name: 'Mon mari, ma femme ou mon partenaire de Pacs est décédé : que faire ?',
    content: `<p>Votre propre épargne est débloquée, celle de la retraite aussi : vous pouvez la retirer, sans délai à respecter.</p>${lien('rachat', "Retirer de l'argent")}<p>Pour l'épargne de la personne décédée, appelez-nous : nous vous disons à qui elle revient, et quels documents envoyer.</p>`,
    mots: 'veuve veuf veuvage conjointe époux épouse compagne décès décédée mort morte succession héritage hériter réversion',
    voirAussi: ['deces', 'rente'],
  },
  {
    id: 'chomage',
    theme: 'deblocage',
    name: 'Je suis au chômage : puis-je retirer mon argent ?',
    content: `<p>L'argent du PEE, oui : la fin du contrat de travail le débloque.</p><p>L'épargne retraite se débloque plus tard, quand vos allocations de chômage sont terminées.</p>${lien('rachat', "Retirer de l'argent")}`,
    mots: 'je suis licenciée licenciement rupture conventionnelle démission fin de droits allocations sans emploi perdu mon travail',
    voirAussi: ['depart', 'justificatifs'],
  },
  {
    id: 'changer',
    theme: 'fonds',
    topics: /WEB|PLAN|_VEK$|_REPART$|_ARB(_|$)/,
    name: 'Que change un autre fonds ?',
    content:
      "<p>Dans le même plan, ce qui est bloqué le reste jusqu'à la même date. Seuls le risque et le gain possible changent. Chaque fonds a ses propres frais, déjà déduits du prix d'une part.</p><p>Dans un autre plan, votre argent peut être bloqué plus longtemps. Vous le voyez avant de confirmer.</p>",
    mots: 'changer de fonds arbitrage arbitrer déplacer placement',
    voirAussi: ['choisir'],
  },
  {
    id: 'choisir',
    theme: 'fonds',
    topics: /_ARB_VEK_CIBLE|_REPART$/,
    name: 'Quel fonds choisir ?',
    content: `<p>Demandez-vous quand vous aurez besoin de cet argent. Dans un an ou deux : un fonds peu risqué, 1 ou 2 sur 7. Dans dix ans : un fonds plus risqué peut gagner plus, et il a le temps de remonter s'il baisse.</p><p>En gestion pilotée, nous choisissons pour vous : le plus souvent, le risque baisse à l'approche de votre date.</p>${lien('mes-outils/choix-placement', 'Choisir mes placements')}`,
    mots: 'placer placement investir risque risqué sécurité sûr gestion pilotée libre conseil taux intérêts',
    voirAussi: ['baisse', 'changer'],
  },
  {
    id: 'baisse',
    theme: 'fonds',
    name: 'Pourquoi mon épargne a-t-elle baissé ?',
    content: `<p>Le prix de vos fonds monte et baisse avec les marchés, plus fort quand le fonds est risqué. Vous ne perdez vraiment que si vous vendez quand il est bas.</p><p>Vous avez demandé un retrait ? Cet argent n'est plus dans votre plan : il est en route vers vous.</p>${lien('operations', 'Voir mes opérations')}`,
    mots: 'perte perdu perdre moins diminué bourse marché performance rendement valeur',
    voirAussi: ['choisir'],
  },
  {
    id: 'deduire',
    theme: 'impots',
    topics: /WEB|_VV$|^bri$/,
    name: 'Mes versements baissent-ils mes impôts ?',
    content:
      "<p>Dans un PEE, non. Dans un PER collectif ou un contrat de retraite, ils peuvent être déduits de votre revenu, jusqu'au plafond écrit sur votre avis d'impôt. L'argent est alors imposé quand vous le retirez.</p>",
    mots: 'déduire déduction déductible défiscaliser réduction plafond impôt',
    voirAussi: ['declarer', 'imposition'],
  },
  {
    id: 'imposition',
    theme: 'impots',
    topics: /WEB|_REMB_/,
    name: 'Vais-je payer des impôts sur ce que je retire ?',
    content: `<p>Dans un PEE, seuls vos gains supportent des prélèvements sociaux : nous les retirons avant de vous payer.</p><p>Dans un plan de retraite, ce que vous aviez déduit de vos revenus est aussi imposé avec eux. Une rente est imposée comme une pension.</p><p>Avant de confirmer un retrait, vous voyez ce que vous recevez. Pour un contrat de retraite, nous vous l'écrivons ensuite.</p>`,
    mots: 'impôt imposable imposé fiscalité taxe prélèvements sociaux CSG retrait',
    voirAussi: ['declarer'],
  },
  {
    id: 'declarer',
    theme: 'impots',
    name: 'Que dois-je écrire dans ma déclaration de revenus ?',
    content: `<p>Pour un PEE, rien. Pour un PERCO ou un PER collectif, votre profil donne les montants, avec le numéro de chaque case. Comparez-les avec ceux que l'administration a déjà inscrits.</p>${lien('profil/donnees-fiscales', 'Voir mes montants')}<p>Pour un contrat de retraite, ils sont sur le relevé fiscal de votre assureur.</p>`,
    mots: 'déclarer impôts 2042 case relevé fiscal imprimé fiscal unique IFU',
    voirAussi: ['deduire'],
  },
  {
    id: 'depart',
    theme: 'depart',
    topics: /WEB|PLAN|_COTIZ$|^bri$/,
    name: "Que devient mon épargne si je quitte l'entreprise ?",
    content:
      "<p>Elle reste à vous. Vous pouvez la laisser ici, la retirer du PEE ou la transférer dans le plan de votre nouvelle entreprise.</p><p>Si vous la laissez, les frais de tenue de compte ne sont plus payés par l'entreprise : ils sont pris sur votre épargne, une fois par an.</p>",
    mots: 'je suis licenciée licenciement démission démissionner chômage partir nouvel employeur',
    voirAussi: ['chomage', 'regrouper', 'frais'],
  },
  {
    id: 'regrouper',
    theme: 'depart',
    name: "Puis-je regrouper ici l'épargne d'une ancienne entreprise ?",
    content: `<p>Oui, si l'un de vos plans accepte les transferts. L'argent garde ses dates, et vous ne suivez plus qu'un compte.</p><p>Sur l'accueil, ouvrez « Agir », puis « Autres opérations ». Vous n'y trouvez pas « Transférer une épargne d'ailleurs » ? Appelez-nous.</p>`,
    mots: 'transfert transférer rassembler ancien employeur ancien plan PERP Madelin autre banque',
    voirAussi: ['depart'],
  },
  {
    id: 'verser',
    theme: 'verser',
    topics: /_VV$/,
    name: "Comment verser de l'argent ?",
    content: `<p>Sur l'accueil, ouvrez « Verser ». Choisissez un plan et un montant, une fois ou régulièrement. Vous payez par prélèvement ou, selon le plan, par chèque ou par carte.</p><p>Vous n'y trouvez pas « Verser » ? Aucun de vos plans n'accepte de versement en ligne. Demandez-nous par téléphone si vous pouvez verser autrement.</p>${lien('dashboard', "Voir l'accueil")}`,
    mots: 'versement verser payer ajouter alimenter épargner prélèvement chèque carte bancaire virement volontaire',
    voirAussi: ['reguliers', 'deduire', 'abondement'],
  },
  {
    id: 'reguliers',
    theme: 'verser',
    name: 'Comment changer ou arrêter mes versements réguliers ?',
    content: `<p>Arrêtez-les dans votre profil. Pour un autre montant, faites d'abord un nouveau versement régulier, si votre entreprise en accepte encore en ligne, puis arrêtez l'ancien. Ce que vous avez déjà versé reste placé.</p>${lien('profil/operations?type=versement', 'Voir mes versements réguliers')}<p>Pour un contrat de retraite, appelez-nous.</p>`,
    mots: 'versement mensuel mensuelle programmé prélèvement automatique suspendre stopper modifier montant',
    voirAussi: ['verser'],
  },
  {
    id: 'participation',
    theme: 'prime',
    isSansContrat: true,
    topics: /_(INT|RSP)$/,
    name: "La participation et l'intéressement, qu'est-ce que c'est ?",
    content: `<p>Deux primes que votre entreprise partage entre ses salariés, selon ses résultats. Nous vous écrivons dès que le montant est connu, et l'accueil vous dit jusqu'à quand choisir.</p><p>Ce que vous recevez tout de suite est imposé avec vos revenus. Ce que vous placez dans un plan ne l'est pas, mais il est bloqué : environ 5 ans dans un PEE, jusqu'à la retraite dans un plan de retraite.</p>${lien('operations', 'Voir mes primes et leurs lettres')}`,
    mots: 'prime primes bonus toucher percevoir recevoir lettre bulletin option bénéfices',
    voirAussi: ['sans-reponse', 'abondement'],
  },
  {
    id: 'sans-reponse',
    theme: 'prime',
    isSansContrat: true,
    topics: /_(INT|RSP)$/,
    name: 'Que se passe-t-il si je ne réponds pas ?',
    content:
      "<p>Votre prime est placée comme le dit votre lettre. Vous pouvez choisir autrement jusqu'à la date limite.</p>",
    mots: 'prime participation intéressement répondre oublié trop tard date limite par défaut',
  },
  {
    id: 'abondement',
    theme: 'abondement',
    isSansContrat: true,
    topics: /_ABO$/,
    name: "Combien l'entreprise ajoute-t-elle ?",
    content:
      "<p>Une part de ce que vous placez, jusqu'à un montant qu'elle fixe. Cet argent est bloqué comme le vôtre.</p><p>Toutes les entreprises n'ajoutent pas. Quand la vôtre le fait, la page de votre plan et la lettre de votre prime montrent combien.</p>",
    mots: 'abondement abonder abonde aide employeur complète ajout',
    voirAussi: ['verser'],
  },
  {
    id: 'partir',
    theme: 'retraite',
    topics: /^bri$/,
    name: 'Je pars à la retraite : que faire de mon épargne ?',
    content: `<p><strong>PEE :</strong> vous pouvez tout retirer, ou laisser l'argent placé.</p><p><strong>PERCO, PER collectif :</strong> donnez-nous la date de votre départ, avec la lettre de votre caisse de retraite. Cet argent devient alors disponible.</p>${lien('profil/entreprises', 'Donner ma date de départ')}<p>Vous n'y trouvez pas « Déclarer ma date de retraite » ? Appelez-nous.</p><p><strong>Contrat de retraite :</strong> il est payé en rente. Appelez-nous avant de la demander : une partie peut parfois être payée en une fois. Ensuite, sur l'accueil, ouvrez « Agir », puis « Autres opérations ».</p>`,
    mots: 'départ retraitée partir pension rente capital déclarer date',
    voirAussi: ['capital', 'rente', 'mensuel'],
  },
  {
    id: 'capital',
    theme: 'retraite',
    topics: /_RC(_|$)/,
    name: 'Mon épargne retraite peut-elle être payée en une fois (en capital) ?',
    content:
      '<p><strong>PERCO, PER collectif :</strong> oui, en une fois ou en plusieurs. Seules les cotisations obligatoires sont payées en rente. Si cette rente est très petite, elle peut être payée en une fois.</p><p><strong>Contrat de retraite :</strong> il est payé en rente. Selon le contrat, vos versements volontaires peuvent être payés en une fois : « Demander une rente » vous le dit dès la première page. Une fois commencée, la rente est définitive.</p>',
    mots: 'capital rente sortie somme totalité retirer tout retraite',
    voirAussi: ['rente', 'partir'],
  },
  {
    id: 'rente',
    theme: 'retraite',
    topics: /_RC(_|$)/,
    name: "Une rente, qu'est-ce que c'est ?",
    content: `<p>Un revenu qui vous est payé toute votre vie, avec l'épargne de votre contrat de retraite. Son montant dépend de cette épargne et de votre âge. Il est plus bas si vous voulez qu'une partie continue pour votre mari ou votre femme après votre décès.</p><p>Nous vous écrivons le montant avant le premier paiement. Une fois la rente commencée, vous ne pouvez plus retirer cette épargne.</p><p>Appelez-nous avant de la demander : une partie de votre épargne peut parfois être payée en une fois. Ensuite, si vous avez un contrat de retraite, ouvrez « Agir » sur l'accueil, puis « Autres opérations ».</p>`,
    mots: 'rente viagère réversion réversible mensuelle pension à vie montant article 83',
    voirAussi: ['capital', 'veuvage'],
  },
  {
    id: 'estimer',
    theme: 'retraite',
    name: "Combien d'argent aurai-je à la retraite ?",
    content: `<p>Sur l'accueil, ouvrez « Agir », puis « Mes outils ». Si votre entreprise le propose, « Estimer ma retraite » calcule ce que vous donneront vos régimes et votre épargne.</p><p>Sinon, appelez-nous : un conseiller fait le point avec vous.</p>`,
    mots: 'simuler simulation simulateur estimation calculer montant pension préparer',
    voirAussi: ['capital', 'rente'],
  },
  {
    id: 'releves',
    theme: 'releves',
    name: 'Où sont mes relevés ?',
    content: `<p>Dans « Mes opérations », avec les autres documents. Le relevé annuel arrive en janvier : il dit ce que vous aviez au 31 décembre.</p>${lien('operations', 'Voir mes opérations')}`,
    mots: 'relevé de compte annuel document télécharger imprimer courrier papier solde',
    voirAussi: ['attestation', 'declarer'],
  },
  {
    id: 'attestation',
    theme: 'releves',
    name: 'Comment prouver ce que contient mon épargne ?',
    content: `<p>Téléchargez votre attestation d'épargne : elle est au bas de la page de vos dates.</p>${lien('dashboard/echeances', "Télécharger mon attestation d'épargne")}`,
    mots: 'attestation preuve justificatif certificat banque prêt logement CAF',
    voirAussi: ['releves'],
  },
  {
    id: 'suivre',
    theme: 'releves',
    name: "Où en est ma demande, et puis-je encore l'annuler ?",
    content: `<p>L'accueil montre ce qui est en cours, « Mes opérations » tout le reste. Ouvrez votre demande : si elle peut encore être annulée, le bouton est là. Sinon, appelez-nous.</p>${lien('operations', 'Voir mes opérations')}`,
    mots: 'suivre suivi annuler annulation erreur trompée changer avis opération en cours',
    voirAussi: ['arrivee'],
  },
  {
    id: 'coordonnees',
    theme: 'profil',
    name: "Comment changer d'adresse, d'e-mail ou de téléphone ?",
    content: `<p>Dans votre profil. Pour un e-mail ou un mobile, nous vous envoyons un code à recopier. Pour une adresse, il faut un justificatif de domicile.</p>${lien('profil/coordonnees', 'Changer mes coordonnées')}`,
    mots: 'déménager déménagement mail numéro mobile portable postale modifier',
    voirAussi: ['compte', 'etranger'],
  },
  {
    id: 'nom',
    theme: 'profil',
    name: 'Comment changer de nom ?',
    content: `<p>Tant que vous travaillez dans votre entreprise, c'est elle qui nous donne votre nouveau nom. Ensuite, changez-le dans votre profil, avec une pièce d'identité et un acte de naissance.</p>${lien('profil/etat-civil', 'Voir mon état civil')}`,
    mots: "nom prénom de famille d'usage état civil identité",
    voirAussi: ['coordonnees'],
  },
  {
    id: 'compte',
    theme: 'profil',
    name: 'Comment changer de compte bancaire ?',
    content: `<p>Dans votre profil, avec un RIB et une pièce d'identité. Gardez l'ancien compte ouvert jusqu'à ce que le nouveau soit vérifié.</p>${lien('profil/coordonnees-bancaires', 'Changer de compte')}`,
    mots: 'RIB IBAN changement banque coordonnées bancaires virement prélèvement modifier',
    voirAussi: ['coordonnees'],
  },
  {
    id: 'deces',
    theme: 'profil',
    name: 'Que devient mon épargne si je meurs ?',
    content: `<p>À votre décès, elle revient à vos proches, même si elle est bloquée. Votre PEE, votre PERCO ou votre PER collectif va à vos héritiers. Ce que gère un assureur, comme un contrat de retraite, va à votre mari ou à votre femme, sinon à vos enfants.</p><p>Une rente s'arrête à votre décès. Une partie continue pour votre mari ou votre femme seulement si votre contrat le prévoit, ou si vous l'avez choisi en la demandant.</p><p>Choisir quelqu'un est possible seulement pour ce qui est géré par un assureur, comme un contrat de retraite. En couple sans être marié ? Nommez cette personne. Vous pouvez nommer une ou plusieurs personnes, avec la part de chacune.</p>${lien('profil/clause-beneficiaire', 'Qui reçoit votre épargne à votre décès')}`,
    mots: 'mort mourir décéder décès décède héritage hériter héritiers succession bénéficiaire clause mari femme famille enfants',
    voirAussi: ['veuvage'],
  },
  {
    id: 'rappel',
    theme: 'profil',
    name: 'Puis-je être rappelé ?',
    content: `<p>Oui. Demandez-le dans un message : nous vous envoyons un lien pour choisir le jour. Nous appelons le numéro de mobile de votre profil.</p><p>Sans messagerie, appelez-nous.</p>`,
    mots: "rappeler rappelée téléphone téléphoner rendez-vous parler à un conseiller quelqu'un",
  },
  {
    id: 'etranger',
    theme: 'profil',
    name: 'Que devient mon épargne si je quitte la France ?',
    content: `<p>Elle reste à vous, dans les mêmes plans. Quitter la France ne permet pas de la retirer plus tôt. Donnez-nous votre nouvelle adresse dès que vous la connaissez.</p>${lien('profil/coordonnees', "Changer d'adresse")}`,
    mots: "partir vivre déménager à l'étranger expatriation expatrié pays",
  },
  {
    id: 'mot-de-passe',
    theme: 'acces',
    name: 'Comment changer mon mot de passe ?',
    content: `<p>Dans votre profil : saisissez l'ancien, puis choisissez le nouveau.</p>${lien('profil/mot-de-passe', 'Changer mon mot de passe')}<p>Vous l'avez oublié ? Déconnectez-vous, puis choisissez « Mot de passe oublié » sur la page de connexion. Votre identifiant est en haut de votre relevé de compte.</p>`,
    mots: 'mot de passe mdp oublié perdu identifiant connexion connecter bloqué réinitialiser',
    voirAussi: ['code', 'fraude'],
  },
  {
    id: 'code',
    theme: 'acces',
    name: 'Je ne reçois pas le code par SMS : que faire ?',
    content: `<p>Le code arrive en général en moins d'une minute. Vérifiez que votre téléphone capte le réseau, et que votre profil donne le bon numéro. Toujours rien ? Appelez-nous.</p>${lien('profil/coordonnees', 'Vérifier mon numéro')}`,
    mots: 'texto message confirmation sécurité pas reçu nouveau numéro mobile portable',
    voirAussi: ['coordonnees', 'fraude'],
  },
  {
    id: 'fraude',
    theme: 'acces',
    name: 'On me demande mon mot de passe ou un code : est-ce normal ?',
    content: `<p>Non. Nous ne demandons jamais votre mot de passe. Si on vous appelle pour un code reçu par SMS, raccrochez. Ne donnez un code que si vous avez appelé vous-même un conseiller, et pour la demande que vous venez de lui faire.</p>${lien('info-utiles/informations-securite', 'Protéger mon compte')}`,
    mots: 'fraude arnaque escroquerie piratage piraté hameçonnage phishing appel suspect faux conseiller volé sécurité',
    voirAussi: ['mot-de-passe'],
  },
  {
    id: 'procuration',
    theme: 'acces',
    name: "Quelqu'un peut-il gérer mon épargne à ma place ?",
    content:
      "<p>Oui, avec une procuration, ou si un juge l'a décidé (tutelle, curatelle). Appelez-nous : nous vous disons quels documents envoyer. Ne donnez pas votre mot de passe, même à un proche.</p>",
    mots: 'procuration mandat mandataire tuteur tutrice tutelle curateur curatelle représentant aidant proche parent',
  },
  {
    id: 'frais',
    theme: 'frais',
    name: 'Quels frais vais-je payer ?',
    content: `<p><strong>Tenue de compte :</strong> votre entreprise la paie tant que vous y travaillez. Après votre départ, ces frais sont pris sur votre épargne, une fois par an.</p><p><strong>Versements et retraits :</strong> certains ont des frais. Ils sont écrits en euros avant que vous confirmiez.</p><p><strong>Changements de fonds :</strong> certains plans les font payer.</p><p><strong>Fonds :</strong> leurs frais sont déjà déduits du prix d'une part.</p>${lien('profil/guide-tarifaire', 'Voir les frais de mes plans')}`,
    mots: 'tarif coût coûte prix payer commission tenue de compte gestion chèque annuel',
    voirAussi: ['depart'],
  },
];

/** The portal of the insurer, who answers about retirement contracts alone. */
const ASSUREUR = 'bqa';

/** What savers ask in a portal. */
export const getQuestions = (portail: string, questions = QUESTIONS) =>
  questions.filter(({ isSansContrat }) => portail !== ASSUREUR || !isSansContrat);

/** Those that a page shows, by its topic. */
export const getPopulaires = (portail: string, topic: string) =>
  getQuestions(portail).filter(({ topics }) => topics?.test(portail === ASSUREUR ? `${topic}_RC` : topic));

/** They stand in every question, and say nothing of what it is about. */
const VIDES = /^(..?|les|des|une|mes|mon|ses|son|nos|vos|aux|par|pour|sur|dans|cet|est|sont|ont|suis|faire|comment)$/;

const toMots = (texte: string) =>
  (sansAccents(texte).toLowerCase().match(/\w+/g) ?? []).filter((mot) => !VIDES.test(mot));

/** Finds a word in a text: a long one by its beginning. */
const debute = (mot: string) => {
  const debut = mot.length > 4 ? mot.replace(/[sx]$/, '') : mot;
  return (autre: string) => (mot.length > 3 ? autre.startsWith(debut) : autre === mot);
};

/** Finds a misspelled word: one place differs, by a letter or two. */
const ressemble = (mot: string) => (autre: string) => {
  const fin = Math.min(mot.length, autre.length);
  let debut = 0;
  while (debut < fin && mot[debut] === autre[debut]) debut++;
  let reste = Math.max(mot.length, autre.length) - debut;
  for (let i = 1; debut + i <= fin && mot.at(-i) === autre.at(-i); i++) reste--;
  return reste <= (mot.length > 5 ? 2 : 1);
};

/** How much an article is about a word: by its name, by what else it is called, by what it says. */
function peser({ name, mots = '', content }: Article, isMot: (autre: string) => boolean): number {
  const textes = [name, mots, content.replace(/<[^>]*>/g, ' ')];
  const rang = textes.findIndex((texte) => toMots(texte).some(isMot));
  return rang < 0 ? 0 : textes.length - rang;
}

/** The articles that fit best, first. A word that few articles have says more than one that stands everywhere. */
export function chercher(question: string): Article[] {
  const notes = QUESTIONS.map(() => 0);
  for (const mot of toMots(question)) {
    const peserTous = (isMot: (autre: string) => boolean) => QUESTIONS.map((article) => peser(article, isMot));
    let poids = peserTous(debute(mot));
    // A word that no article has may be misspelled.
    if (mot.length > 4 && !poids.some(Boolean)) poids = peserTous(ressemble(mot));
    const total = poids.reduce((somme, un) => somme + un, 0) || 1;
    for (const [i, un] of poids.entries()) notes[i] += un / total;
  }
  const minimum = Math.max(...notes) / 3 || Infinity;
  return QUESTIONS.map((article, i) => ({ article, note: notes[i] }))
    .filter(({ note }) => note >= minimum)
    .sort((a, b) => b.note - a.note)
    .map(({ article }) => article);
}

export interface Theme {
  topic: { id: string; name: string };
  topicTree: Theme[];
}

const theme = (id: string, name: string, topicTree: Theme[] = []): Theme => ({ topic: { id, name }, topicTree });

export const THEMES: Theme[] = [
  theme('retirer', 'Retirer mon argent', [
    theme('disponible', "L'argent disponible"),
    theme('deblocage', 'Retirer plus tôt'),
  ]),
  theme('fonds', 'Choisir mes fonds'),
  theme('impots', 'Les impôts'),
  theme('depart', "Quitter l'entreprise"),
  theme('verser', 'Verser'),
  theme('prime', 'Participation et intéressement'),
  theme('abondement', "Ce que l'entreprise ajoute"),
  theme('retraite', 'Préparer ma retraite'),
  theme('releves', 'Mes opérations et mes relevés'),
  theme('profil', 'Mes coordonnées et mes proches'),
  theme('acces', 'Me connecter'),
  theme('frais', 'Les frais'),
];

/** The themes that have answers in a portal. */
export function getThemes(portail: string, themes = THEMES): Theme[] {
  const poses = new Set(getQuestions(portail).map((question) => question.theme));
  return themes
    .map((un) => ({ ...un, topicTree: getThemes(portail, un.topicTree) }))
    .filter(({ topic, topicTree }) => topicTree.length || poses.has(topic.id));
}
