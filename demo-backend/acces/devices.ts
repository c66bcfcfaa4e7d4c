import { randomUUID } from 'node:crypto';
import { heure } from '../commun/jours.ts';
import type { Saver } from '../commun/saver.ts';

/** A browser also names others, or what it is made of: the first that fits is the saver's. */
const NAVIGATEURS: [string, RegExp][] = [
  ['Edge', /Edg\w*\/([\d.]+)/],
  ['Firefox', /(?:Firefox|FxiOS)\/([\d.]+)/],
  ['Chrome', /(?:Chrome|CriOS)\/([\d.]+)/],
  ['Safari', /Version\/([\d.]+)/],
];

/** Every browser or phone that logs in is remembered. */
export function noteDevice(saver: Saver, uuid: string | undefined, userAgent = '') {
  if (!uuid) return;
  const devices = (saver.terminaux ??= []);
  const [navigateur, marque] = NAVIGATEURS.find(([, marque]) => marque.test(userAgent)) ?? [];
  const navigateurVersion = marque?.exec(userAgent)?.[1];
  const known = devices.find((device) => device.uuid === uuid);
  const lastSuccessDate = heure();
  if (known) known.lastSuccessDate = lastSuccessDate;
  else {
    const reponse = saver.connexion?.appareilInconnu ? undefined : false;
    devices.push({
      id: randomUUID(),
      uuid,
      navigateur,
      navigateurVersion,
      platform: 'web',
      terminalDeConfiance: reponse,
      biometrics: reponse,
      lastSuccessDate,
    });
  }
}
