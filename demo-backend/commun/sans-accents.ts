/**
 * Drops accents: NFD splits "é" into "e" and U+0301, which is then removed.
 */
export const sansAccents = (text: string) => text.normalize('NFD').replace(/[\u0300-\u036f]/g, '');
