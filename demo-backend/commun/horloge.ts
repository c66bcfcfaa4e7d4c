/** Tests begin on a plain working day, whatever day it is. `JOUR=2027-12-30` tries another one. */
export const getAvanceTests = () => Date.parse(process.env.JOUR ?? '2027-03-10T10:00') - Date.now();

/** Makes the clock of this process, or of the page in which it runs, that many milliseconds fast. */
export function avancerHorloge(avance: number) {
  const Vraie = Date;
  const { now } = Vraie;
  const maintenant = () => now() + avance;
  Vraie.now = maintenant;
  globalThis.Date = new Proxy(Vraie, {
    construct: (_, valeurs, cible) => Reflect.construct(Vraie, valeurs.length ? valeurs : [maintenant()], cible),
    apply: () => String(new Vraie(maintenant())),
  });
}
