/** Hours between the clock of this device and the one of Paris. */
export function getEcartParis(now = new Date()): number {
  const paris = new Date(now.toLocaleString('en-US', { timeZone: 'Europe/Paris' }));
  return Math.round(Math.abs(now.getTime() - paris.getTime()) / 3_600_000);
}
