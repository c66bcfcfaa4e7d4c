const target = `http://127.0.0.1:${process.env.BACK_END_PORT}`;

/** Addresses that the development server passes on to the demo back end. */
export default { '/api': { target }, '/public': { target }, '/demo': { target } };
