const JOUR = /^date/;
const CHIFFRE =
  /^(montant|nombre|pourcentage|taux|vl|derniereVl|coursLimite|valeurUnitaire|prelevementSociaux|assiette|cet[A-Z])/;

/** The record without days and figures that can't be read, which count as absent. Figures may come as text. */
export function sansIllisibles<T>(recu: T): T {
  if (Array.isArray(recu)) return recu.map(sansIllisibles) as T;
  if (typeof recu !== 'object' || !recu) return recu;
  const lus = Object.entries(recu).map(([nom, valeur]) => [
    nom,
    typeof valeur === 'string' ? lire(nom, valeur) : sansIllisibles(valeur),
  ]);
  return Object.fromEntries(lus.filter(([, valeur]) => valeur !== undefined)) as T;
}

function lire(nom: string, texte: string): string | number | undefined {
  if (JOUR.test(nom)) return isNaN(Date.parse(texte)) ? undefined : texte;
  if (!CHIFFRE.test(nom)) return texte;
  return texte.trim() && isFinite(Number(texte)) ? Number(texte) : undefined;
}
