let node: boolean | undefined;

/** True on a server's script runtime, false in a browser. */
export function isNode(): boolean {
  if (node === undefined) {
    node = 'process' in globalThis;
    console.log(`isNode() === ${node}`);
  }
  return node;
}
