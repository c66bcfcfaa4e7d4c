// Plays the card vendor's script: draws its form, and tells the page how it ended.
let answer = () => {};

/** The vendor's own, whichever page has loaded this. */
const { origin } = new URL(document.currentScript.src);

const TEXTES = {
  fr: {
    garder: 'Garder ma carte',
    payer: 'Payer',
    refuser: 'Carte refusée',
    abandonner: 'Abandonner',
    attendre: 'Aucune réponse',
  },
  en: { garder: 'Keep my card', payer: 'Pay', refuser: 'Card refused', abandonner: 'Give up', attendre: 'No answer' },
};

function draw(place) {
  const { garder, ...issues } = /^en/i.test(place.getAttribute('kr-language') ?? '') ? TEXTES.en : TEXTES.fr;
  const buttons = Object.entries(issues).map(([issue, nom]) => {
    const button = Object.assign(document.createElement('button'), { type: 'button', textContent: nom });
    button.addEventListener('click', async () => {
      const token = place.getAttribute('kr-form-token');
      const response = await fetch(`${origin}/passerelle/embarquee/${token}/${issue}`, { method: 'POST' });
      answer(await response.json());
    });
    return button;
  });
  const box = document.createElement('label');
  box.append(Object.assign(document.createElement('input'), { type: 'checkbox' }), garder);
  place.querySelector('.kr-payment-button')?.replaceWith(box, ...buttons);
}

window.KR = {
  async setFormConfig() {
    document.querySelectorAll('.kr-embedded').forEach(draw);
  },
  async onSubmit(callback) {
    answer = callback;
  },
};
