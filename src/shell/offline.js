/* No event tells that a site is within reach again: a look every few seconds finds out. */
var look = setInterval(function () {
  fetch('./', { cache: 'no-store' }).then(
    function (response) {
      if (response.ok) location.reload();
    },
    function () {},
  );
}, 5000);

addEventListener('online', function () {
  /* A saver who refuses stays here. */
  clearInterval(look);
  if (confirm('Continuer en mode connecté? / Continue online?')) location.reload();
});

document.getElementById('reessayer').addEventListener('click', function () {
  location.reload();
});
