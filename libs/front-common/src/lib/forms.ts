/** What a form says under a wrong field. */
export const Errors = {
  required: 'Ce champ est obligatoire',
  wrongFormat: "Ce champ n'est pas au format requis",
  wrongDateSortie: "Date incohérente avec la date d'entrée",
  wrongDateEntree: 'Date incohérente avec la date de départ',
  wrongInseeFormat: "Le format du N° INSEE n'est pas valide",
  global: {
    info: 'Attention vous devez corriger les données en anomalie en vous positionnant sur les champs en rouge',
  },
};

/** A password: 8 to 32 characters, with a small and a capital letter, a digit and a sign. */
export const pwdPattern = String.raw`^(?=.*[a-z])(?=.*[A-Z])(?=.*\d)(?=.*[#?!@$%^&*')])[a-zA-Z\d#?!@$%^&*')]{8,32}$`;
