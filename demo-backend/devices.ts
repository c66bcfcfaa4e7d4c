import { randomUUID } from 'node:crypto';
import type { Device } from '../libs/front-services/src/index.ts';
import type { Demo } from './demo.ts';

export function devicesOf(demo: Demo, login: string): Device[] {
  const kept = demo.memory<Device[]>('terminaux');
  if (!kept.has(login)) kept.set(login, []);
  return kept.get(login)!;
}

/** Every browser or phone that logs in is remembered. */
export function noteDevice(demo: Demo, login: string, uuid: string | undefined, userAgent = '') {
  if (!uuid) return;
  const devices = devicesOf(demo, login);
  const [, navigateur, navigateurVersion] = /(Firefox|Edg|Chrome|Version)\/([\d.]+)/.exec(userAgent) ?? [];
  const known = devices.find((device) => device.uuid === uuid);
  const lastSuccessDate = new Date().toISOString();
  if (known) known.lastSuccessDate = lastSuccessDate;
  else devices.push({ id: randomUUID(), uuid, navigateur, navigateurVersion, platform: 'web', lastSuccessDate });
}
