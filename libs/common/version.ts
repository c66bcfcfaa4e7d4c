/** Names this build: each gives the main script another name. */
export const VERSION = import.meta.url;
