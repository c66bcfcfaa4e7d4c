/** A password: 8 to 32 characters, with a small and a capital letter, a digit and a sign. */
export const pwdPattern = String.raw`^(?=.*[a-z])(?=.*[A-Z])(?=.*\d)(?=.*[#?!@$%^&*')])[a-zA-Z\d#?!@$%^&*')]{8,32}$`;
