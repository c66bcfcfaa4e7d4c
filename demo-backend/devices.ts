import { randomUUID } from 'node:crypto';
import { heure } from './jours.ts';
import type { Saver } from './savers/saver.ts';

/** Every browser or phone that logs in is remembered. */
export function noteDevice(saver: Saver, uuid: string | undefined, userAgent = '') {
  if (!uuid) return;
  const devices = (saver.terminaux ??= []);
  const [, navigateur, navigateurVersion] = /(Firefox|Edg|Chrome|Version)\/([\d.]+)/.exec(userAgent) ?? [];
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
