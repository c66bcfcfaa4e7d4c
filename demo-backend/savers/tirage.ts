/**
 * Draws by chance: from a seed, or from draws that were kept. 0 is the plainest answer, and what follows the last kept draw is
 * 0: so a shorter list, with smaller numbers, makes a simpler case.
 */
export class Tirage {
  readonly tires: number[] = [];
  private readonly gardes?: readonly number[];
  private etat: number;

  constructor(source: number | readonly number[]) {
    if (typeof source === 'object') this.gardes = source;
    this.etat = typeof source === 'number' ? Math.imul(source, 0x9e3779b1) : 0;
  }

  /** From 0 up to 1. */
  nombre(): number {
    const nombre = this.gardes ? (this.gardes[this.tires.length] ?? 0) : this.suivant();
    this.tires.push(nombre);
    return nombre;
  }

  private suivant(): number {
    this.etat = (this.etat + 0x6d2b79f5) | 0;
    let melange = Math.imul(this.etat ^ (this.etat >>> 15), 1 | this.etat);
    melange = (melange + Math.imul(melange ^ (melange >>> 7), 61 | melange)) ^ melange;
    return ((melange ^ (melange >>> 14)) >>> 0) / 2 ** 32;
  }

  /** True in so many cases of a hundred. */
  parfois = (cas: number) => this.nombre() > 1 - cas / 100;

  entier = (min: number, max: number) => min + Math.floor(this.nombre() * (max - min + 1));

  /** Euros: about as many small amounts as large ones, each with its cents. */
  euros(min: number, max: number): number {
    const montant = min * (Math.max(max, min) / min) ** this.nombre();
    return Math.min(max, Math.round(montant * 100) / 100);
  }

  /** One of a list, whose first is the plainest. */
  un = <T>(liste: readonly T[]): T => liste[this.entier(0, liste.length - 1)];

  /** Some of a list, in its order. */
  quelques<T>(liste: readonly T[], nombre: number): T[] {
    const restes = [...liste];
    while (restes.length > nombre) restes.splice(restes.length - 1 - this.entier(0, restes.length - 1), 1);
    return restes;
  }
}
