/** The key under which this device keeps a saver's bill until it is settled. It tells nobody the saver's number. */
export async function getCleFacture(service: 'analyse' | 'verification', idIndividu: string): Promise<string> {
  const empreinte = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(idIndividu));
  return `facture-${service}.${btoa(String.fromCharCode(...new Uint8Array(empreinte)))}`;
}
