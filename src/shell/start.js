/* Runs before the application: old browsers leave, the first address is kept, a blank page gets help. */
var BLANK_PAGE_DELAY_IN_SECONDS = 60;

/* The address to reach after login. */
var globalUrl = location.hash || null;

/* On a slow site one of the scripts before this one may not have come: nobody is kept out for that. */
window.settings = window.settings || { quietHosts: [] };

/* Where the browser forbids its storage, or has no room left, what the application keeps lasts as long as the page. */
function replaceForbiddenStorage(name) {
  try {
    window[name].setItem('essai', navigator.userAgent);
    window[name].removeItem('essai');
    return;
  } catch (e) {
    console.log(name + ' is not available');
  }
  var kept = {};
  Object.defineProperty(window, name, {
    configurable: true,
    value: {
      getItem: function (key) {
        return Object.prototype.hasOwnProperty.call(kept, key) ? kept[key] : null;
      },
      setItem: function (key, value) {
        kept[key] = String(value);
      },
      removeItem: function (key) {
        delete kept[key];
      },
      clear: function () {
        kept = {};
      },
      key: function (index) {
        return Object.keys(kept)[index] || null;
      },
      get length() {
        return Object.keys(kept).length;
      },
    },
  });
}

function detectUnsupportedBrowser() {
  /* The application's own scripts need a browser of 2023 or later, whatever it calls itself. */
  var runsApplication = 'toSorted' in Array.prototype;
  var isNamedOld = window.isSupportedBrowser && !isSupportedBrowser(navigator.userAgent);
  if (!runsApplication || isNamedOld) location.replace('unsupported_browser.html');
}

function isPageBlankNow() {
  return !document.querySelector('span, a, p, table, img');
}

function isPageBlank() {
  setTimeout(isPageBlankNow() ? isPageStillBlank : isPageBlank, BLANK_PAGE_DELAY_IN_SECONDS * 1000);
}

function isPageStillBlank() {
  tellMissingApplication();
  if (!isPageBlankNow()) {
    setTimeout(isPageBlank, 1000);
  } else if (
    confirm(
      'La page est lente à se charger. ' +
        "Il se peut que l'application a cessé de fonctionner. " +
        'Si le problème persiste, mettez à jour votre navigateur. ' +
        'Voulez-vous rafraichir la page ?',
    )
  ) {
    location.reload();
  }
}

/* A page does not change under the saver's eyes: it shows once its variant is chosen, or after a second. */
function loadVariants(url) {
  var curtain = document.createElement('style');
  /* The script takes the curtain away by this name. */
  curtain.id = 'kameleoonLoadingStyleSheet';
  curtain.textContent = '* { visibility: hidden !important; background-image: none !important; }';
  function show() {
    curtain.remove();
  }
  var script = document.createElement('script');
  script.onerror = show;
  script.src = url;
  document.head.appendChild(curtain);
  document.head.appendChild(script);
  setTimeout(show, 1000);
}

/* The token in a mailed link, or in another site's, opens an account: no script from outside reads it. */
var holdsSecret = /token=|pwd-reset/i.test(globalUrl);

detectUnsupportedBrowser();
if (settings.variantsUrl && !holdsSecret) loadVariants(settings.variantsUrl);
replaceForbiddenStorage('localStorage');
replaceForbiddenStorage('sessionStorage');

var isQuietHost = settings.quietHosts.some(function (host) {
  return location.hostname.indexOf(host) >= 0;
});
if (!isQuietHost) {
  console.log('PageBlank timer started for ' + location.host);
  isPageBlank();
}

var isPhone = window.androidBridge || (window.webkit && webkit.messageHandlers && webkit.messageHandlers.bridge);

/* The application takes these over, once, for the same session and in the same language. */
var earlyAnswers = new Map();

function ask(url, token, headers) {
  var options = { headers: headers, credentials: token ? 'include' : 'same-origin', cache: 'no-store' };
  var body = fetch(url, options).then(function (response) {
    if (!response.ok) throw response;
    return response.json();
  });
  var language = headers && headers['Accept-Language'];
  earlyAnswers.set(new URL(url, document.baseURI).href, { token: token, language: language, body: body });
  return body;
}

/*
 * Asks for the data that the guards and the home need: at a reload, and for the application once a login is accepted.
 * Only the site that the configuration describes is told of the session; the application names it.
 */
function askForHome(token, config, site) {
  if (isPhone || !config.environment) return;
  var locale = localStorage.getItem('vek.langue') || 'fr-FR';
  var language = locale.slice(0, 2);
  var headers = { 'Accept-Language': locale, 'X-quor-authorization': token, 'X-quor-platform-info': 'Web' };
  if (config.versionQuor) headers['X-quor-version'] = config.versionQuor;
  function get(url) {
    return ask(new URL('api/' + url, site || document.baseURI).href, token, headers);
  }
  var individu = get('individu').then(function (individu) {
    return Promise.all([
      get('entreprise/' + individu.idEntreprise),
      individu.estIndividuPER && get('individu/per/' + individu.id + '/operations?offset=0&limit=10'),
    ]);
  });
  Promise.all([
    individu,
    get('alertes/acquittables?lang=' + language),
    get('individu/dispositifs?flagUrlFicheFonds=true&codeLangueIso2=' + language.toUpperCase()),
    get('individu/operations?statut=EN_COURS%2CFIN_SAISIE%2CVALIDE&limit=100&offset=0'),
    get('individu/operations?typeOI=RACH_AE%2CRACH_HE%2CSOUS%2CECHLEG%2COST&statut=CPTA%2CANNULE&offset=0&limit=50'),
    get('individu/bulletinsOptions'),
    get('individu/rachatsProgrammes/programmes'),
    get('demandes'),
    get(
      'alertes?langue=' +
        (language === 'en' ? 'ENG' : 'FRA') +
        '&categories=DASHBOARD_ALERTE%2CDASHBOARD_SLIDER_TOP%2CDASHBOARD_SLIDER_MIDDLE' +
        '%2CDASHBOARD_SLIDER_BOTTOM%2CDASHBOARD_POPIN',
    ),
  ]).catch(console.log);
}

/* The token of a session that goes on: none after a logout in any tab, nor after ten minutes without a sign of the saver. */
function getToken() {
  var session = JSON.parse(sessionStorage.getItem('AuthState'));
  var seconds = (Date.now() - localStorage.getItem('activite.' + sessionStorage.getItem('session'))) / 1000;
  return session && seconds > -60 && seconds < 599 ? session.token : undefined;
}

function preload(url) {
  var link = document.createElement('link');
  link.rel = 'preload';
  link.as = 'fetch';
  link.crossOrigin = 'anonymous';
  link.href = url;
  document.head.appendChild(link);
}

/*
 * Loads the script of the first page along with the main one: the login, or the home of a saver whose session goes on.
 */
function loadFirstPage() {
  var isRoot = !globalUrl || globalUrl === '#/';
  var token = getToken();
  if (token && (isRoot || globalUrl === '#/dashboard')) {
    if (!isPhone) {
      ask('public/configuration').then(function (config) {
        askForHome(token, config);
      }, console.log);
    }
    preload('public/theme');
    /* The build names its script in index.html. */
    document.getElementById('home').rel = 'modulepreload';
  } else if (!token && (isRoot || globalUrl.indexOf('#/connexion') === 0)) {
    [
      'public/configuration',
      'public/theme',
      'public/translations/fr-FR/default',
      'public/translations/fr-FR/connexion',
      'public/external/info_trafic?locale=fr-FR',
    ].forEach(preload);
  }
}

/* The first question of the login stands there before the application, in the words that this tab knows. */
function askIdentifier() {
  var form = document.getElementById('premier');
  var isLogin = !globalUrl || globalUrl === '#/' || globalUrl === '#/connexion';
  if (!form || isPhone || !isLogin || /"token":"/.test(sessionStorage.getItem('AuthState'))) return;
  /* Without it, the question would stay above the application's own page. */
  if (!CSS.supports('selector(:has(a))')) return;
  var language = localStorage.getItem('vek.langue') || 'fr-FR';
  var known = JSON.parse(sessionStorage.getItem('lexivo_' + language + '-connexion') || 'null');
  if (!known && language !== 'fr-FR') return;
  if (known) {
    var texts = known.ui.page.connexion;
    form.querySelector('h1').textContent = texts.titre;
    form.querySelector('label').textContent = texts.identifiant;
    form.querySelector('small').textContent = texts.identifiant_aide;
  }
  var field = form.querySelector('input');
  var button = form.querySelector('button');
  field.value = sessionStorage.getItem('premier') || field.value;
  sessionStorage.removeItem('premier');
  button.disabled = !field.value;
  /* The cursor goes on in the application's own field. */
  field.addEventListener('focus', function () {
    form.setAttribute('data-actif', '');
  });
  field.addEventListener('blur', function () {
    /* A field that is hidden loses the cursor too: that is no choice of the saver. */
    if (field.offsetParent) form.removeAttribute('data-actif');
  });
  field.addEventListener('input', function () {
    button.disabled = !field.value;
  });
  form.addEventListener('submit', function (event) {
    event.preventDefault();
    if (!field.value) return;
    form.setAttribute('data-envoye', '');
    button.disabled = true;
  });
  form.hidden = false;
}

/* The main script has failed, or has not come for a minute: without it nothing on the page answers. */
function tellMissingApplication() {
  if (window.isApplicationThere) return;
  var root = document.querySelector('app-root');
  root.innerHTML =
    '<div class="barre"></div>' +
    '<main class="page page--etroite" role="alert">' +
    '<p>Le site met du temps à répondre. Réessayez dans un instant.</p>' +
    '<p lang="en">The site is slow to answer. Try again in a moment.</p>' +
    '<button type="button" class="bouton bouton--fort">Réessayer / Try again</button></main>';
  root.querySelector('button').addEventListener('click', function () {
    /* What was typed is there again afterwards. */
    sessionStorage.setItem('premier', document.getElementById('premier-identifiant').value);
    location.reload();
  });
}
document.addEventListener('DOMContentLoaded', tellMissingApplication);

try {
  askIdentifier();
  loadFirstPage();
} catch (e) {
  console.log('The first page waits for the application');
}
