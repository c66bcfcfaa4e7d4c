/** Changes some members of a record. Unlike `Object.assign` it takes none that the record does not have. */
export const modifier = <T extends object>(record: T, changes: NoInfer<Partial<T>>): T =>
  Object.assign(record, changes);
