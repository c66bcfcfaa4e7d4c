import config from '../../playwright.config.ts';

/** The walk through the drawn pages, by hand: journeys leave it out. */
export default { ...config, testDir: import.meta.dirname, testMatch: 'marche.ts', timeout: 600_000, quiet: false };
