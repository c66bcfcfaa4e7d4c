/* The site may be out of reach while the network is there, of which no event tells: a look every few seconds finds out. */
var look = setInterval(function () {
  fetch('./', { cache: 'no-store' }).then(
    function (response) {
      if (response.ok) location.reload();
    },
    function () {},
  );
}, 5000);

addEventListener('online', function () {
  /* Who wants to stay here is not led away by the next look. */
  clearInterval(look);
  if (confirm('Continuer en mode connecté? / Continue online?')) location.reload();
});

document.getElementById('reessayer').addEventListener('click', function () {
  location.reload();
});
