/** An advisor's login, who acts for a saver: a saver's own is made of digits. */
export const isCloneurLogin = (login: string) => /^G[a-zA-Z\d]+|g[a-zA-Z\d]+|[a-zA-Z]{2,}$/.test(login.trim());
