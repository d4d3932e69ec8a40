/*
 * Shows two states of a page, given as HTML in `window.markup`, with nothing but React. Both are
 * parsed and turned into React elements while the module loads, so a later change only has to
 * render them and adjust the attributes of the html and body elements. The first state appears at
 * once and again with `showBefore`; a click or an input into a drawn field shows the second. The
 * markup must therefore be set before this module runs.
 */
import { createElement, type ReactNode } from "react";
import { createRoot } from "react-dom/client";
import type { Markup } from "../bareReact";

declare global {
  interface Window {
    markup: Markup;
    showBefore(): void;
  }
}

/**
 * HTML counts these as on when they are merely present, as in `disabled=""`, but React takes an
 * empty string for off. `draw` passes true for them instead.
 */
const SWITCHES = ["disabled", "hidden", "inert", "open", "required", "multiple"];
/**
 * The key is a node's whole HTML, so a change deep inside also gives its ancestors new elements,
 * while equal nodes share one.
 */
const drawn = new Map<string, ReactNode>();

/** Creates a React element for a node. Nodes that the action doesn't change get the same React element both times. */
function draw(node: Node): ReactNode {
  if (!(node instanceof Element)) return node.nodeType === Node.TEXT_NODE ? node.textContent : null;
  const text = node.outerHTML;
  if (!drawn.has(text)) {
    const attributes = [...node.attributes].map(({ name, value }) => [name, SWITCHES.includes(name) || value]);
    // These three are taken out because React wants them in another form: an object for the style,
    // a textarea's text as its value, and a ref for the focus.
    const { style, value, autofocus, ...others } = Object.fromEntries(attributes);
    const isTextarea = node.localName === "textarea";
    const own = {
      style: readStyle(node),
      ref: autofocus === "" ? takeFocus : undefined,
      value: isTextarea ? node.textContent : value,
      onInput: node.matches("input, textarea, [contenteditable]") ? showAfter : undefined,
    };
    const children = isTextarea ? [] : [...node.childNodes].map(draw);
    drawn.set(text, createElement(node.localName, { ...others, ...own }, ...children));
  }
  return drawn.get(text);
}

/**
 * React calls this with null when the element goes away. Being one constant function, it isn't
 * called again by each render, which would move the focus.
 */
const takeFocus = (element: HTMLElement | null) => element?.focus();

function readStyle(element: Element): Record<string, string> {
  const { style } = element as HTMLElement;
  // This lists longhand names, so `margin: 0` becomes four entries, one for each side.
  return Object.fromEntries([...style].map((name) => [name, style.getPropertyValue(name)]));
}

function readScreen(text: string) {
  const { head, body, documentElement } = new DOMParser().parseFromString(text, "text/html");
  for (const script of body.querySelectorAll("script")) script.remove();
  return { head, body, documentElement, content: [...body.childNodes].map(draw) };
}

const [before, after] = [readScreen(window.markup.before), readScreen(window.markup.after)];
// Both states use this head. `show` changes only what is below it and the attributes.
document.head.innerHTML = before.head.innerHTML;
const root = createRoot(document.body);

function show({ documentElement, body, content }: typeof before): void {
  takeAttributes(document.documentElement, documentElement);
  takeAttributes(document.body, body);
  root.render(content);
}

function takeAttributes(element: Element, { attributes }: Element): void {
  // The list of attributes is live, so it is copied first: removing from it during the loop would
  // skip some.
  for (const { name } of [...element.attributes]) if (!attributes.getNamedItem(name)) element.removeAttribute(name);
  for (const { name, value } of attributes) if (element.getAttribute(name) !== value) element.setAttribute(name, value);
}

function showAfter(): void {
  show(after);
}

window.showBefore = () => show(before);
window.showBefore();
document.addEventListener("click", showAfter);
