import { type ConfigDto } from '../config';

interface EarlyAnswer {
  /** The session that asked; none for what is public. */
  token?: string;
  /** In which it is written, where that differs: texts that could not be loaded leave the saver another one. */
  language?: string;
  body: Promise<unknown>;
}

declare global {
  /** Answers that `start.js` asks for before a page needs them, by address. */
  var earlyAnswers: Map<string, EarlyAnswer> | undefined;
  /** Asks this back end for all that the home needs. */
  var askForHome: ((token: string, config: ConfigDto, url: string) => void) | undefined;
}

export const askForHome: NonNullable<typeof globalThis.askForHome> = (...home) => globalThis.askForHome?.(...home);
export const getEarlyAnswers = () => globalThis.earlyAnswers;
