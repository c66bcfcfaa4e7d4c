import { environment } from '@env';
import { DevicePlatform } from './config.model';

/** The platform as the browser shows it. */
export function getPlateform(): DevicePlatform {
  const agent = navigator.userAgent.toLowerCase();
  if (agent.includes('android')) return DevicePlatform.ANDROID;
  if (/ios|iphone|ipad/.test(agent)) return DevicePlatform.IOS;
  // An iPad may present itself as a desktop.
  const isTouchMac = navigator.platform === 'MacIntel' && navigator.maxTouchPoints > 1;
  return isTouchMac && environment.name !== 'web' ? DevicePlatform.IOS : DevicePlatform.WEB;
}

export const getBrowserVersion = () =>
  /(?:Chrome|CriOS|Firefox|FxiOS|Version)\/([\d.]+)/.exec(navigator.userAgent)?.[1] ?? '';
