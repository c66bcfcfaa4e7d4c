import { LexivoProvider } from '@vek/texts';

const text = (key: string) => key;

/** In tests of components every text is its key. */
export const textesParCle = {
  provide: LexivoProvider,
  useValue: {
    translateKey: text,
    translateText: text,
    langue: () => 'fr-FR',
    debug: () => false,
    loadNamespaces: (_: string[], loaded: () => void) => loaded(),
  },
};
