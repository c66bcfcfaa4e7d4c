/* Tells browsers apart. Like every script in this folder it must run in the old ones too. */
var minimumBrowserVersion = {
  'Internet Explorer': 12,
  Edge: 15,
  'Microsoft Edge': 15,
  Firefox: 54,
  Chrome: 51,
  Safari: 10,
  Opera: 38,
  'iOS Safari': 10,
};

/* The first that matches. On iOS every browser is the system's own, and a web view may name no browser at all. */
var browsers = [
  ['Internet Explorer', /MSIE ([\d.]+)/],
  ['Internet Explorer', /Trident\/.*rv:([\d.]+)/],
  ['iOS Safari', /(?:iPhone|iPad|iPod).* OS ([\d_]+)/],
  ['Microsoft Edge', /EdgA?\/([\d.]+)/],
  ['Edge', /Edge\/([\d.]+)/],
  ['Opera', /OPR\/([\d.]+)/],
  ['Opera', /^Opera.*Version\/([\d.]+)/],
  ['Firefox', /Firefox\/([\d.]+)/],
  ['Chrome', /Chrome\/([\d.]+)/],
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
  var browser = firstMatch(browsers, agent);
  return parseInt(browser.version, 10) >= minimumBrowserVersion[browser.name];
}
