import { capitalizeFirstLetter } from '@vek/common';
import { type Device } from './individu-devices.service';

/** The name that is proposed for a device. */
export function getNomAppareil({ nomDuTerminal, navigateur, platform, osVersion = '' }: Partial<Device>): string {
  const nom = nomDuTerminal || navigateur;
  if (nom) return capitalizeFirstLetter(nom);
  const systeme = { android: 'Android', ios: 'iOs' }[platform ?? ''];
  return !systeme || osVersion.toLowerCase().startsWith(systeme.toLowerCase())
    ? osVersion
    : `${systeme} ${osVersion}`.trim();
}
