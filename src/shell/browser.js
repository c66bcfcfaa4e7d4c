/* Tells browsers apart. Like every script in this folder it must run in the old ones too. */

/* The oldest that run the application: those of `browserslist` in package.json. */
var minimumBrowserVersion = {
  'Microsoft Edge': 110,
  Firefox: 115,
  Chrome: 110,
  Safari: 16,
  Opera: 96,
  'iOS Safari': 16,
};

/*
 * The first that matches. On iOS every browser is the system's own, and a web view may name no browser at all. Where it
 * asks for the site of a computer, it hides the system.
 */
var browsers = [
  ['Internet Explorer', /MSIE ([\d.]+)/],
  ['Internet Explorer', /Trident\/.*rv:([\d.]+)/],
  ['iOS Safari', /(?:iPhone|iPad|iPod).* OS ([\d_]+)/],
  ['Microsoft Edge', /EdgA?\/([\d.]+)/],
  ['Edge', /Edge\/([\d.]+)/],
  ['Opera', /OPR\/([\d.]+)/],
  ['Opera', /^Opera.*Version\/([\d.]+)/],
  ['Firefox', /(?:Firefox|FxiOS)\/([\d.]+)/],
  ['Chrome', /(?:Chrome|CriOS)\/([\d.]+)/],
  ['Safari', /Version\/([\d.]+).* Safari/],
  ['Safari', /Macintosh.* AppleWebKit\/([\d.]+) \(KHTML, like Gecko\)$/],
];

var systems = [
  ['Windows', /Windows NT ([\d.]+)/],
  ['iOS', /(?:iPhone|iPad|iPod).* OS ([\d_]+)/],
  ['macOS', /Mac OS X ([\d_.]+)/],
  ['Android', /Android ([\d.]+)/],
  ['Linux', /Linux ()/],
];

function firstMatch(list, agent) {
  for (var i = 0; i < list.length; i++) {
    var match = list[i][1].exec(agent);
    if (match) return { name: list[i][0], version: match[1].replace(/_/g, '.') };
  }
  return { name: 'inconnu', version: '' };
}

function isSupportedBrowser(agent) {
  // Opera counts otherwise on a phone than on a computer: its engine tells how old it is.
  var browser = firstMatch(browsers, agent.replace(/ OPR\/.*/, ''));
  return parseInt(browser.version, 10) >= minimumBrowserVersion[browser.name];
}
