import { bilingue } from './langue.ts';
import { QUESTIONS } from './questions.ts';

/** The knowledge base in English: the name and the content of each article. */
const ARTICLES: Record<string, [name: string, content: string] | undefined> = {
  '1': [
    'When can I withdraw my money?',
    '<p>Money in your PEE is available after 5 years, retirement money when you retire.</p><p><button type="button" class="bouton bouton--lien" data-toggle="collapse" data-target="#plus-tot" aria-expanded="false">And before that?</button></p><p id="plus-tot" class="collapse">If you marry, buy a home or leave your employer, you can withdraw it earlier.</p><p><a href="/#/dashboard/echeances">See my dates</a></p>',
  ],
  '2': [
    'What does another fund change?',
    '<p>Your money stays in the same plan, with the same dates. Only the risk and the possible gain change. Each fund has fees of its own, already taken out of the price of a unit.</p>',
  ],
  '3': [
    'Do my payments lower my taxes?',
    '<p>Yes, if your retirement plan allows it: “Pay in” tells you. It works up to your allowance, and the money is then taxed when you take it out.</p>',
  ],
  '4': [
    'What happens to my savings if I leave my employer?',
    '<p>They stay yours. You can leave them here, withdraw them from your PEE or transfer them to the plan of your new employer.</p>',
  ],
  '5': [
    'Which documents do I need to withdraw money early?',
    '<p>It depends on the reason: a marriage certificate, a preliminary sale agreement. The video shows where to send them.</p><video data-video-id="deblocage"></video>',
  ],
  '6': [
    "What happens if I don't answer?",
    '<p>Your bonus is invested as your letter says. You can choose otherwise until the deadline.</p>',
  ],
  '7': [
    'How much does my employer add?',
    '<p>A share of what you invest, up to an amount that your employer sets. This money is locked like yours.</p>',
  ],
  '8': [
    'What happens to my savings if I die?',
    '<p>They go to your family, even if they are locked. What an insurer manages, such as a retirement contract, goes to your spouse, otherwise to your children. The rest goes to your heirs.</p><p><a href="/#/profil/clause-beneficiaire">Who receives your savings when you die</a></p>',
  ],
  '9': [
    'Can you call me back?',
    '<p>Yes. Ask for it in a message: we will send you a link to choose the day. We call the mobile number in your profile.</p><p><a href="/#/customerService/mailbox">Write a message</a></p>',
  ],
  '10': [
    'What happens to my savings if I leave France?',
    '<p>They stay yours, in the same plans. Leaving France does not let you withdraw them earlier. Give us your new address as soon as you know it.</p><p><a href="/#/profil/coordonnees">Change my address</a></p>',
  ],
};

for (const { id, name, content } of QUESTIONS) {
  const article = ARTICLES[id];
  if (!article) continue;
  bilingue(name, article[0]);
  bilingue(content, article[1]);
}

// Its themes.
bilingue('Retirer mon argent', 'Withdrawing my money');
bilingue("L'argent disponible", 'Available money');
bilingue('Retirer plus tôt', 'Withdrawing early');
bilingue('Choisir mes fonds', 'Choosing my funds');
bilingue('Les impôts', 'Taxes');
bilingue("Quitter l'entreprise", 'Leaving my employer');
bilingue('Verser', 'Paying in');
bilingue('Participation et intéressement', 'Profit-sharing and incentive bonuses');
bilingue("Ce que l'entreprise ajoute", 'What my employer adds');
bilingue('Préparer ma retraite', 'Preparing for retirement');
bilingue('Mes relevés', 'My statements');
bilingue('Mes coordonnées', 'My contact details');
bilingue('Me connecter', 'Logging in');
bilingue('Les frais', 'Fees');
