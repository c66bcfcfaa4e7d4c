/*
 * Serves the risk questionnaire, scores the answers and records the result on the saver. Scoring
 * stores nothing; the profile changes when the page sends the result in a separate PUT, which is
 * limited per day.
 */
import { randomUUID } from 'node:crypto';
import type { FastifyInstance } from 'fastify';
import type { ResultatQuestionnaire, Score, Survey } from '../../src/app/shared/questionnaire/questionnaire.model.ts';
import { uneFois } from '../acces/securisation.ts';
import type { Demo } from '../commun/demo.ts';
import { jour, minuit } from '../commun/jours.ts';
import { modifier } from '../commun/modifier.ts';
import { Refus } from '../commun/refus.ts';
import { hasComplements, isIncoherent, noter, questionnaire } from '../reglages/questionnaire.ts';

/**
 * The refusal below spells out this number in both languages, so change them together.
 */
const MAX_PAR_JOUR = 5;

/** How much risk suits a saver. */
export function questionnaireCalls(app: FastifyInstance, demo: Demo) {
  app.get('/api/questionaireMIF/DIVEP/:langue', () => questionnaire());
  app.post<{ Body: Survey }>('/api/questionaireMIF/affichageQuestionComplementaire', ({ body }) => ({
    showQuestionComplementaire: hasComplements(body),
  }));
  app.post<{ Body: Survey }>('/api/questionaireMIF/coherence', ({ body }) => ({
    risqueRendementCoherent: isIncoherent(body),
  }));
  app.post<{ Body: Survey }>('/api/questionaireMIF/calculNiveauRisque', ({ body }): Score => {
    const resultat = noter(body);
    // noter gives nothing when it cannot score the answers, and the page then gets a 422 instead
    // of an empty score.
    if (!resultat) throw new Refus(422, 'Il manque des réponses.');
    return { resultat };
  });
  app.put<{ Body: ResultatQuestionnaire }>('/api/individu/profilRisque', (request) =>
    uneFois(demo, request, (saver) => {
      const { individu } = saver;
      const deja = individu.nbPcoMifDateDuJour ?? 0;
      // Checked before anything is modified, so a refused attempt leaves the profile as it was. A
      // count of 4 is accepted and becomes 5; the next attempt is refused.
      if (deja >= MAX_PAR_JOUR)
        throw new Refus(422, "Vous avez déjà répondu 5 fois aujourd'hui.", 'You have already answered 5 times today.');
      modifier(individu, { statutPcoMif: 'INTEG', nbPcoMifDateDuJour: deja + 1 });
      modifier(individu.individuProfilDto, {
        codeQuestionnaire: request.body.codeQuestionnaire,
        dateQuestionnaire: minuit(jour()),
      });
      // Adds an entry to the history, which may not exist yet; earlier entries stay.
      saver.questionnaires = [...(saver.questionnaires ?? []), { id: randomUUID(), statut: 'INTEG' }];
      return {};
    }),
  );
}
