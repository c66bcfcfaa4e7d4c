/** The same saver is known by it again. Thousands of logins have the same one: it tells nobody who that was. */
export const getMarque = (login = ''): string =>
  String([...login].reduce((marque, signe) => (marque * 31 + signe.charCodeAt(0)) % 9973, 0));
