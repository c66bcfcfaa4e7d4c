import { inject, Injectable, Pipe, type PipeTransform, signal } from '@angular/core';
import { enCle } from '@app/core/utils/cle-texte';
import { LexivoProvider } from '@vek/texts';
import { TranslatePipe } from '../texte';

const TEXTES = 'quor-core:quor';

/** The name of a piloted plan's profile, in the language of the page. Calls know it by what the back end calls it. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'profilRisque', pure: false })
export class ProfilRisquePipe implements PipeTransform {
  private readonly translate = inject(TranslatePipe);
  private readonly isCharge = signal(false);

  constructor() {
    inject(LexivoProvider).loadNamespaces([TEXTES], () => this.isCharge.set(true));
  }

  /** `sansProfil`: the text, by its key, where the saver has not chosen one yet. */
  transform(profil = '', sansProfil = ''): string {
    this.isCharge();
    if (!profil) return sansProfil && this.translate.transform(sansProfil);
    return this.translate.transform(`${TEXTES}#profilRisque.${enCle(profil)}`, { defaultValue: profil });
  }

  /** What a piloted plan with this profile is called among funds: it stands for its own. */
  nommer(choisi?: string): string {
    const profil = this.transform(choisi, 'ui.label.a_choisir');
    return this.translate.transform('ui.gestion.pilote', { profil });
  }
}
