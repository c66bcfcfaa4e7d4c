/** Enough to read each line of a document that fills the photo, or of a long screenshot. */
const PIXELS = 5_000_000;

const petites = new WeakMap<File, Promise<File | undefined>>();
let derniere: Promise<unknown> = Promise.resolve();

/** The photo with fewer pixels, upright, as a JPEG; none where this browser can't read it. */
export function reduire(photo: File): Promise<File | undefined> {
  let petite = petites.get(photo);
  if (!petite) {
    // One after the other: a phone has no room for several.
    petite = derniere.then(() => dessiner(photo)).catch(() => undefined);
    petites.set(photo, petite);
    derniere = petite;
  }
  return petite;
}

async function dessiner(photo: File): Promise<File> {
  const image = new Image();
  image.src = URL.createObjectURL(photo);
  try {
    await image.decode();
    const { naturalWidth: largeur, naturalHeight: hauteur } = image;
    const part = Math.min(1, Math.sqrt(PIXELS / (largeur * hauteur)));
    const feuille = document.createElement('canvas');
    feuille.width = Math.ceil(largeur * part);
    feuille.height = Math.ceil(hauteur * part);
    const dessin = feuille.getContext('2d')!;
    // Where a picture is transparent a JPEG is black.
    dessin.fillStyle = 'white';
    dessin.fillRect(0, 0, feuille.width, feuille.height);
    dessin.imageSmoothingQuality = 'high';
    dessin.drawImage(image, 0, 0, feuille.width, feuille.height);
    const jpeg = await new Promise<Blob | null>((done) => feuille.toBlob(done, 'image/jpeg', 0.85));
    // A phone may have no memory left for it.
    if (!jpeg) throw new Error('The photo could not be drawn');
    return new File([jpeg], `${photo.name.replace(/\.\w+$/, '')}.jpg`, { type: 'image/jpeg' });
  } finally {
    URL.revokeObjectURL(image.src);
  }
}
