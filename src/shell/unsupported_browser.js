/* Shows what this browser says it is, so that the saver can tell it to somebody who helps. */
function fillFields() {
  var system = firstMatch(systems, navigator.userAgent);
  var browser = firstMatch(browsers, navigator.userAgent);
  var fields = {
    'os-name': system.name,
    'os-version': system.version,
    'browser-name': browser.name,
    'browser-version': browser.version,
  };
  for (var id in fields) document.getElementById(id).textContent = fields[id] || 'inconnue';
  document.getElementById('setup').hidden = false;
}

/* On an iPhone or iPad every browser is as old as the system. An iPad may say that it is a Mac, which has no touch screen. */
function adviseUpdate() {
  var system = firstMatch(systems, navigator.userAgent).name;
  if (system !== 'iOS' && !(system === 'macOS' && 'ontouchend' in document)) return;
  var advice = document.querySelectorAll('[data-navigateur]');
  for (var i = 0; i < advice.length; i++) advice[i].hidden = true;
  document.getElementById('ios').hidden = false;
}

/* Counts the page once without a cookie, as soon as the analytics library is there. */
function tagPage() {
  var script = document.createElement('script');
  script.src = settings.smartTagUrl;
  script.onload = function () {
    var tracker = new ATInternet.Tracker.Tag({ disableCookie: true });
    tracker.page.set({ name: 'unsupported_browser', level2: 6 });
    tracker.customVars.set({ site: { 6: getEdition().toUpperCase(), 7: 'FR' } });
    tracker.dispatch();
  };
  document.head.appendChild(script);
}

fillFields();
adviseUpdate();
document.getElementById('browser-list').href = settings.browserListUrl;
if (settings.smartTagUrl) tagPage();
