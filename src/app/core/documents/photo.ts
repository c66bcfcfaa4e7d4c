/** Enough to read each line of a document that fills the photo. */
const COTE = 2500;

const petites = new WeakMap<File, Promise<File>>();
let derniere: Promise<unknown> = Promise.resolve();

/** The photo with fewer pixels, upright, as a JPEG. Fails where this browser can't read it. */
export function reduire(photo: File): Promise<File> {
  // One after the other: a phone has no room for several.
  const petite = derniere.then(() => dessiner(photo));
  derniere = petite.catch(() => undefined);
  petites.set(photo, petite);
  return petite;
}

/** What leaves in place of a photo that was made smaller, or still is. */
export const getPetite = (photo: File) => petites.get(photo);

async function dessiner(photo: File): Promise<File> {
  const image = new Image();
  image.src = URL.createObjectURL(photo);
  try {
    await image.decode();
    const { naturalWidth: largeur, naturalHeight: hauteur } = image;
    const part = Math.min(1, COTE / Math.max(largeur, hauteur));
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
    return new File([jpeg!], `${photo.name.replace(/\.\w+$/, '')}.jpg`, { type: 'image/jpeg' });
  } finally {
    URL.revokeObjectURL(image.src);
  }
}
