// Stands for the video player: it sets up the videos that are there, and those that it is given.
(() => {
  const film = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 9"><path fill="#17202b" d="M0 0h16v9H0z"/><path fill="#fff" d="m7 3 3 1.5L7 6z"/></svg>`;
  window.bc = (video) => {
    const target = typeof video === 'string' ? document.getElementById(video) : video;
    if (!target || target.dataset.pret) return;
    target.dataset.pret = 'true';
    target.controls = true;
    target.poster = `data:image/svg+xml,${encodeURIComponent(film)}`;
  };
  document.querySelectorAll('video[data-video-id]').forEach(window.bc);
})();
