import { existsSync } from 'node:fs';

const ELSEWHERE = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  '/usr/bin/chromium',
];

/** The browser that comes with the packages, the same everywhere that it runs. VEK_BROWSER names another. */
export async function browserPath(): Promise<string | undefined> {
  if (process.env.VEK_BROWSER) return process.env.VEK_BROWSER;
  if (process.platform !== 'linux' || process.arch !== 'x64') return ELSEWHERE.find(existsSync);
  // The package unpacks the libraries and fonts that a bare machine lacks only where this variable is set.
  process.env.AWS_LAMBDA_JS_RUNTIME = 'nodejs24.x';
  const { default: packaged } = await import('@sparticuz/chromium');
  return packaged.executablePath();
}
