import { type Alerte } from './alerte.model';

/** How an alert matters, the gravest first. */
const GRAVITES = ['danger', 'warning', 'info'] as const;
export type Gravite = (typeof GRAVITES)[number];

export interface GroupeAlertes {
  gravite: Gravite;
  titre: string;
  alertes: Alerte[];
}

const getGravite = ({ type }: Alerte) =>
  GRAVITES.find((gravite) => gravite === type?.toLowerCase()) ?? ('warning' satisfies Gravite);

/** Alerts of one kind and one title stand together, in the order in which they came. */
export function grouperAlertes(alertes: readonly Alerte[]): GroupeAlertes[] {
  const groupes = new Map<string, GroupeAlertes>();
  for (const alerte of alertes) {
    const gravite = getGravite(alerte);
    const titre = alerte.title.trim();
    const cle = gravite + titre;
    const groupe = groupes.get(cle) ?? { gravite, titre, alertes: [] };
    groupe.alertes.push(alerte);
    groupes.set(cle, groupe);
  }
  return GRAVITES.flatMap((gravite) => [...groupes.values()].filter((groupe) => groupe.gravite === gravite));
}
