import { inject, Injectable } from '@angular/core';
import { type Support } from '@app/core/versement';
import { ProfilRisquePipe } from '@app/shared/fonds/profil-risque.pipe';
import { TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type Destination } from './destinations';

/** How the pages of a letter name what money goes into. */
@Injectable({ providedIn: 'root' })
export class TextesLettre {
  private readonly formats = inject(FormatPipe);
  private readonly translate = inject(TranslatePipe);
  private readonly profils = inject(ProfilRisquePipe);

  readonly format: FormatPipe['transform'] = (...valeur) => this.formats.transform(...valeur);
  readonly dire: TranslatePipe['transform'] = (...texte) => this.translate.transform(...texte);

  nommer<F extends Support>({ pilotes }: Destination, fonds: F): F {
    const plan = pilotes.find(({ idDispositif }) => idDispositif === fonds.idDispositif);
    if (!plan) return fonds;
    const libelleFonds = this.profils.nommer(plan.profilePilotageDto?.profilDeRisque);
    return { ...fonds, libelleFonds, SRRI: undefined, vlGarantie: undefined };
  }
}
