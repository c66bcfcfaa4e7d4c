addEventListener('online', function () {
  if (confirm('Continuer en mode connecté? / Continue online?')) location.reload();
});
