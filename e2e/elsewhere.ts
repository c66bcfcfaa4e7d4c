import type { Page } from '@playwright/test';

const OWN_SITE = 'backEndApiURI:location.origin';

/** The application as `VEK_BACK_END` builds it: what its own site answers is not its back end's. */
export async function moveBackEnd(page: Page, site: string) {
  // The browser takes another name of this machine for another site.
  const backEnd = site.replace('localhost', '127.0.0.1');
  await page.route(new RegExp(`^${site}/(api|public)/`), (route) => route.fulfill({ status: 404 }));
  await page.route(`${site}/main-*.js`, async (route) => {
    const answer = await route.fetch();
    const script = await answer.text();
    if (!script.includes(OWN_SITE)) throw new Error('The build says otherwise where its back end is');
    const body = script.replace(OWN_SITE, `backEndApiURI:\`${backEnd}\``);
    await route.fulfill({ contentType: 'text/javascript', body });
  });
  // The policy of a site whose back end is its own.
  await page.route(new RegExp(`^${site}/(#.*)?$`), async (route) => {
    const answer = await route.fetch();
    await route.fulfill({ contentType: 'text/html', body: await answer.text() });
  });
}
