/** Where this device keeps a saver's bill until it is settled. Who uses the device next does not read whose it is. */
export async function getCleFacture(service: 'analyse' | 'verification', idIndividu: string): Promise<string> {
  const empreinte = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(idIndividu));
  return `facture-${service}.${btoa(String.fromCharCode(...new Uint8Array(empreinte)))}`;
}
