import { inject, Injectable, Pipe, type PipeTransform, signal } from '@angular/core';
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

  transform(profil = ''): string {
    this.isCharge();
    const nom = profil.normalize('NFD').replace(/[\u0300-\u036f\s&]/g, '');
    return this.translate.transform(`${TEXTES}#profilRisque.${nom}`, { defaultValue: profil });
  }
}
