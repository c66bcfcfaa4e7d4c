/* No event tells that a site is within reach again: a look every few seconds finds out. */
var look = setInterval(function () {
  fetch('./', { cache: 'no-store' }).then(
    function (response) {
      if (response.ok) location.reload();
    },
    function () {},
  );
}, 5000);

function ask() {
  /* Of a page out of sight the browser itself would answer no. */
  if (document.hidden) return document.addEventListener('visibilitychange', ask, { once: true });
  /* A saver who refuses stays here. */
  clearInterval(look);
  if (confirm('Continuer en mode connecté? / Continue online?')) location.reload();
}
addEventListener('online', ask);

document.getElementById('reessayer').addEventListener('click', function () {
  location.reload();
});
