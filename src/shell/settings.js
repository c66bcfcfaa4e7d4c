/* Settings of a site for the pages around the application. A setting that is left empty is off. */
var settings = {
  /* The part of the address that tells an edition's site. */
  hostFragments: { kor: '//kor.', tib: '//tib.', vam: '//vam.', pel: '//pel.' },
  /* Sites where a page that stays blank offers no reload. */
  quietHosts: ['localhost'],

  /* The phone app in the stores. */
  mobileAndroidUrls: { kor: '', tib: '', vam: '', pel: '' },
  mobileIosUrls: { kor: '', tib: '', vam: '', pel: '' },

  /* Where a saver finds a newer browser. */
  browserListUrl: 'https://browsehappy.com/',
  /* The analytics library, for old browsers only: the application gets its own from the back end's configuration. */
  smartTagUrl: '',
  /* The script that shows savers variants of pages, to find the better one. */
  variantsUrl: '',
};
