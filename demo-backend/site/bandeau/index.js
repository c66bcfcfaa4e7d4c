// Plays the consent platform: its centre, where savers change what they have agreed to.
(() => {
  let tell = () => {};
  window.cact = (command, value) => {
    if (command === 'consent.onUpdate') tell = value;
  };
  const showPrivacyCenter = () => {
    const centre = document.createElement('dialog');
    centre.ariaLabel = 'Mes cookies';
    for (const [status, nom] of [
      ['all-on', 'Accepter'],
      ['all-off', 'Refuser'],
    ]) {
      const button = Object.assign(document.createElement('button'), { type: 'button', textContent: nom });
      button.addEventListener('click', () => {
        centre.remove();
        tell({ status });
      });
      centre.append(button);
    }
    document.body.append(centre);
    centre.showModal();
  };
  window.tC = { privacy: { showPrivacyCenter } };
})();
