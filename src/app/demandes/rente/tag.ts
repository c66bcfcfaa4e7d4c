import { type PageTag } from '@app/core/atinternet';

export const tagRente = (name: string): PageTag => ({ name, chapter1: 'demande_rente', level2: 2 });
