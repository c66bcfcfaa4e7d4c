import { inject, type Renderer2, RendererFactory2 } from '@angular/core';

/** Where the application has put each of its texts, and the comments that hold a place among them. */
const places = new WeakMap<Node, Node>();
/** What a browser that translates has changed there since. */
const traductions = new WeakMap<Node, MutationRecord[]>();

/** The application finds there what it has left. The browser translates it anew. */
function retablir(place?: Node | null) {
  const changements = place && traductions.get(place);
  if (!changements) return;
  traductions.delete(place);
  for (const { addedNodes, removedNodes, nextSibling } of changements.reverse()) {
    for (const node of addedNodes) (node as ChildNode).remove();
    const suivant = nextSibling?.parentNode === place ? nextSibling : null;
    for (const node of removedNodes) place.insertBefore(node, suivant);
  }
}

/**
 * A browser that translates the page takes texts out of it, and puts others there. The application would go on with those that
 * nobody sees any more: before it changes a place, what the browser did there is undone.
 */
export function suivreTraduction() {
  // All renderers inherit from the plain one.
  const renderer: Renderer2 = Object.getPrototypeOf(inject(RendererFactory2).createRenderer(null, null));
  const { appendChild, insertBefore, parentNode, removeChild, setValue } = renderer;
  const poser = (place: Node, node: Node) => {
    retablir(place);
    if (node instanceof CharacterData) places.set(node, place);
  };
  const methodes: Partial<Renderer2> = {
    appendChild(place: Node, node: Node) {
      poser(place, node);
      appendChild.call(this, place, node);
    },
    insertBefore(place: Node, node: Node, suivant: Node | null) {
      poser(place, node);
      insertBefore.call(this, place, node, suivant);
    },
    parentNode(node: Node) {
      retablir(places.get(node));
      return parentNode.call(this, node);
    },
    removeChild(place: Node | null, node: Node) {
      retablir(places.get(node) ?? node.parentNode);
      places.delete(node);
      removeChild.call(this, place, node);
    },
    setValue(text: Text, value: string) {
      retablir(places.get(text));
      setValue.call(this, text, value);
    },
  };
  Object.assign(renderer, methodes);
  new MutationObserver((changements) => {
    for (const { target, removedNodes } of changements) {
      const isPris = [...removedNodes].some((node) => places.get(node) === target && node.parentNode !== target);
      if (isPris && !traductions.has(target)) traductions.set(target, []);
    }
    for (const changement of changements) traductions.get(changement.target)?.push(changement);
  }).observe(document.body, { childList: true, subtree: true });
}
