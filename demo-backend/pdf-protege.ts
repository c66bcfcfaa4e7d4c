import { createCipheriv, createHash } from 'node:crypto';

/** What stands in place of the missing characters of a password, here of all. */
const REMPLISSAGE = Buffer.from('28bf4e5e4e758a4164004e56fffa01082e2e00b6d0683e802f0ca9fe6453697a', 'hex');

const hash = (algorithm: string, ...parts: Uint8Array[]) => createHash(algorithm).update(Buffer.concat(parts)).digest();
const md5 = (...parts: Uint8Array[]) => hash('md5', ...parts);

/**
 * A PDF that can't be read without a password. Many are encrypted, as those of banks, and only forbid changes: they open with
 * an empty one. What is encrypted in a way that nobody knows here can't be read either.
 */
export function isProtege(pdf: Buffer): boolean {
  const texte = pdf.toString('latin1');
  // What was written last counts.
  const lien = [...texte.matchAll(/\/Encrypt\b\s*(?:(\d+)\s+(\d+)\s+R)?/g)].at(-1);
  if (!lien) return false;
  const objets = lien[1] ? [...texte.matchAll(new RegExp(`\\b${lien[1]}\\s+${lien[2]}\\s+obj\\b`, 'g'))] : [lien];
  const debut = objets.at(-1)?.index;
  if (debut === undefined) return true;
  const entree = texte.slice(debut);
  const nombre = (nom: string) => Number(new RegExp(`/${nom}\\s+(-?\\d+)`).exec(entree)?.[1]);
  const O = lireChaine(entree, /\/O\s*(?=[(<])/);
  const U = lireChaine(entree, /\/U\s*(?=[(<])/);
  const ID = lireChaine(texte, /\/ID\s*\[\s*(?=[(<])/);
  const R = nombre('R');
  if (!/\/Filter\s*\/Standard\b/.test(entree) || U.length < 32) return true;

  if (R >= 5) {
    const sel = U.subarray(32, 40);
    const preuve = R === 5 ? hash('sha256', sel) : hacher(sel);
    return !preuve.equals(U.subarray(0, 32));
  }
  const droits = Buffer.alloc(4);
  droits.writeInt32LE(nombre('P') | 0);
  const isSansTitres = R === 4 && /\/EncryptMetadata\s+false/.test(entree);
  const longueur = { 2: 5, 4: 16 }[R] ?? (nombre('Length') || 40) / 8;
  let cle = md5(REMPLISSAGE, O.subarray(0, 32), droits, ID, Buffer.alloc(isSansTitres ? 4 : 0, 0xff));
  for (let i = 0; R > 2 && i < 50; i++) cle = md5(cle.subarray(0, longueur));
  cle = cle.subarray(0, longueur);
  if (R === 2) return !rc4(cle, REMPLISSAGE).equals(U.subarray(0, 32));
  let preuve: Buffer = md5(REMPLISSAGE, ID);
  for (let i = 0; i < 20; i++)
    preuve = rc4(
      cle.map((octet) => octet ^ i),
      preuve,
    );
  return !preuve.equals(U.subarray(0, 16));
}

/** The text in brackets, or the hexadecimal one, right after a name. */
function lireChaine(texte: string, nom: RegExp): Buffer {
  const trouve = nom.exec(texte);
  if (!trouve) return Buffer.alloc(0);
  const suite = texte.slice(trouve.index + trouve[0].length);
  if (suite.startsWith('<')) return Buffer.from(suite.slice(1, suite.indexOf('>')).replace(/\s/g, ''), 'hex');
  let lu = '';
  for (let i = 1, ouvertes = 1; i < suite.length; i++) {
    if (suite[i] === '\\') {
      const [code] = /^[0-7]{1,3}|^\r\n|^[^]/.exec(suite.slice(i + 1, i + 4))!;
      lu += /\d/.test(code) ? String.fromCharCode(parseInt(code, 8) & 0xff) : (ECHAPPES[code] ?? code);
      i += code.length;
      continue;
    }
    if (suite[i] === '(') ouvertes++;
    else if (suite[i] === ')' && !--ouvertes) break;
    lu += suite[i];
  }
  return Buffer.from(lu, 'latin1');
}

const ECHAPPES: Partial<Record<string, string>> = {
  n: '\n',
  r: '\r',
  t: '\t',
  b: '\b',
  f: '\f',
  '\n': '',
  '\r': '',
  '\r\n': '',
};

/** Node has it no more. */
function rc4(cle: Uint8Array, donnees: Uint8Array): Buffer {
  const etat = Uint8Array.from({ length: 256 }, (_, i) => i);
  const echanger = (i: number, j: number) => ([etat[i], etat[j]] = [etat[j], etat[i]]);
  for (let i = 0, j = 0; i < 256; i++) echanger(i, (j = (j + etat[i] + cle[i % cle.length]) & 255));
  let j = 0;
  return Buffer.from(
    donnees.map((octet, n) => {
      const i = (n + 1) & 255;
      echanger(i, (j = (j + etat[i]) & 255));
      return octet ^ etat[(etat[i] + etat[j]) & 255];
    }),
  );
}

/** The proof of an empty password since PDF 2.0. */
function hacher(sel: Uint8Array): Buffer {
  let cle = hash('sha256', sel);
  for (let tour = 1, dernier = 0; tour <= 64 || dernier > tour - 33; tour++) {
    const chiffre = createCipheriv('aes-128-cbc', cle.subarray(0, 16), cle.subarray(16, 32)).setAutoPadding(false);
    const bloc = chiffre.update(Buffer.concat(Array<Buffer>(64).fill(cle)));
    const reste = bloc.subarray(0, 16).reduce((somme, octet) => somme + octet, 0) % 3;
    cle = hash(['sha256', 'sha384', 'sha512'][reste], bloc);
    dernier = bloc.at(-1)!;
  }
  return cle.subarray(0, 32);
}
