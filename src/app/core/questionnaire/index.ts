export * from './questionnaire.model';
export { QuestionnaireService } from './questionnaire.service';
export * from './questions';
export { remplir } from './remplir';
