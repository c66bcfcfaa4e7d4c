/* The edition comes from the page's own address; its phone app is offered where it has one. */
function getEdition() {
  var edition = 'wex';
  for (var tcc in settings.hostFragments) {
    if (location.origin.indexOf(settings.hostFragments[tcc]) >= 0) edition = tcc;
  }
  return edition;
}

function updateLinkByTcc() {
  var edition = getEdition();
  var urls = { 'android-link': settings.mobileAndroidUrls[edition], 'ios-link': settings.mobileIosUrls[edition] };
  document.getElementById('store-links').hidden = !urls['android-link'] && !urls['ios-link'];
  for (var id in urls) {
    var link = document.getElementById(id);
    link.hidden = !urls[id];
    link.href = urls[id];
  }
}

updateLinkByTcc();
