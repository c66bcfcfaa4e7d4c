import { computed, inject } from '@angular/core';
import { PaysState } from '@app/core/parametre/pays.state';
import { Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { TranslatePipe } from '../texte';

/** The countries by name, in the language of the page: to be read once its texts are there. */
export function listePays() {
  const pays = inject(Store).selectSignal(PaysState.listPays);
  const translate = inject(TranslatePipe);
  const { langue } = inject(LexivoProvider);
  return computed(() =>
    pays()
      .map((un) => ({
        ...un,
        nom: translate.transform(`quor-core:country#code.${un.codeIso3}`, { defaultValue: un.country }),
      }))
      .sort((a, b) => a.nom.localeCompare(b.nom, langue())),
  );
}
