import { inject, type Renderer2, RendererFactory2 } from '@angular/core';

const PLACE = Symbol('place');

/** A text of the application, or a comment that holds a place among them, with the place where it has put it. */
interface Pose extends Node {
  [PLACE]?: Node | null;
}

/** What a browser that translates has changed since, by place: none for who reads the page as it is. */
let traductions: WeakMap<Node, MutationRecord[]> | undefined;

/** The application finds there what it has left. The browser translates it anew. */
function retablir(place?: Node | null) {
  const changements = place && traductions?.get(place);
  if (!changements) return;
  traductions!.delete(place);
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
  const poser = (place: Node, node: Pose) => {
    retablir(place);
    if (node instanceof CharacterData) (node as Pose)[PLACE] = place;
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
    parentNode(node: Pose) {
      retablir(node[PLACE]);
      return parentNode.call(this, node);
    },
    removeChild(place: Node | null, node: Pose) {
      retablir(node[PLACE] ?? node.parentNode);
      if (node[PLACE]) node[PLACE] = null;
      removeChild.call(this, place, node);
    },
    setValue(text: Pose, value: string) {
      retablir(text[PLACE]);
      setValue.call(this, text, value);
    },
  };
  Object.assign(renderer, methodes);
  const isPris = ({ target, removedNodes }: MutationRecord) =>
    removedNodes.length > 0 &&
    [...removedNodes].some((node: Pose) => node[PLACE] === target && node.parentNode !== target);
  new MutationObserver((changements) => {
    for (const changement of changements) {
      if (!isPris(changement)) continue;
      traductions ??= new WeakMap();
      if (!traductions.has(changement.target)) traductions.set(changement.target, []);
    }
    if (traductions) for (const changement of changements) traductions.get(changement.target)?.push(changement);
  }).observe(document.body, { childList: true, subtree: true });
}
