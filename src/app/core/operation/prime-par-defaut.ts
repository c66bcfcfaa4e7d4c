import { type Dispositif } from '../dispositifs';
import { type Interpolation } from '@vek/texts';

const PRIME = 'prime#ui.page.prime.dispo.';

/** Where a bonus goes when the saver chooses nothing, as one text for each plan that takes a part of it. */
export function getPrimeParDefaut(
  casDeGestion: string | undefined,
  dispositifs: Dispositif[],
  nommer = (profil: string) => profil,
) {
  const isInteressement = casDeGestion === 'INT';
  return dispositifs.flatMap((dispositif): { key: string; interpolation: Interpolation }[] => {
    const parts = dispositif.positionsSalarieFondsDto.flatMap(({ libelleFonds, ...fonds }) => {
      const isOpen = isInteressement ? fonds.flagINT : fonds.flagRSP;
      const part = isInteressement ? fonds.pourcentageDefautINT : fonds.pourcentageDefautRSP;
      return isOpen && part ? [{ libelleFonds, part }] : [];
    });
    if (!parts.length) return [];
    const titreDispo = dispositif.libelleDispositifMetier;
    if (dispositif.modeGestionDispositif === 'PILOTE') {
      const profil =
        dispositif.profilePilotageDto?.profilDeRisque || dispositif.grillesPilotageDto?.[0]?.profilDeRisque;
      return profil
        ? [
            {
              key: `${PRIME}cas2.pilote.profil_risque`,
              interpolation: { titreDispo, profilRisque: nommer(profil).toLowerCase() },
            },
          ]
        : [{ key: `${PRIME}cas2.pilote.no_profil`, interpolation: { titreDispo } }];
    }
    const entier = parts.find(({ part }) => part === 100);
    return entier ? [{ key: `${PRIME}fonds`, interpolation: { titreDispo, libelleFonds: entier.libelleFonds } }] : [];
  });
}
