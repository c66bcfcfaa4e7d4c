// Plays the card vendor's script: draws its form, and tells the page how it ended.
let answer = () => {};

/** The vendor's own, whichever page has loaded this. */
const { origin } = new URL(document.currentScript.src);

const ISSUES = {
  fr: { payer: 'Payer', refuser: 'Carte refusée', abandonner: 'Abandonner', attendre: 'Aucune réponse' },
  en: { payer: 'Pay', refuser: 'Card refused', abandonner: 'Give up', attendre: 'No answer' },
};

function draw(place) {
  const issues = /^en/i.test(place.getAttribute('kr-language') ?? '') ? ISSUES.en : ISSUES.fr;
  const buttons = Object.entries(issues).map(([issue, nom]) => {
    const button = Object.assign(document.createElement('button'), { type: 'button', textContent: nom });
    button.addEventListener('click', async () => {
      const token = place.getAttribute('kr-form-token');
      const response = await fetch(`${origin}/passerelle/embarquee/${token}/${issue}`, { method: 'POST' });
      answer(await response.json());
    });
    return button;
  });
  place.querySelector('.kr-payment-button')?.replaceWith(...buttons);
}

window.KR = {
  async setFormConfig() {
    document.querySelectorAll('.kr-embedded').forEach(draw);
  },
  async onSubmit(callback) {
    answer = callback;
  },
};
