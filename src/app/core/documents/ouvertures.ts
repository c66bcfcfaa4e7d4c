import { deviceStorage } from '@vek/common';

/** So long papers may be in the post, and the form that was printed is the one to sign. */
const DUREE = 14 * 24 * 60 * 60_000;

const getCle = (document: string) => `ouvert.${document}`;

/** A form to sign, or the sheet that covers the papers of a request, is opened on this device: by its address or its id. */
export const noterOuverture = (document: string) => deviceStorage.set(getCle(document), String(Date.now()));
export const isOuvertRecemment = async (document: string) =>
  Date.now() - Number(await deviceStorage.get(getCle(document))) < DUREE;
