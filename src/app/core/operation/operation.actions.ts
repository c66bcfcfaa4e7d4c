/** An order has changed the lists of operations: who shows one loads it anew. */
export class OperationsChangees {
  static readonly type = '[Operation] Changees';
}
