/**
 * Writes the tags in the page's head that search engines and chats read. Only changes are written, because browsers
 * process the head again after each one.
 */

/** Sets the given tags. Those without content are removed, because an empty tag would still be read. */
export function setMeta(kind: "name" | "property", contents: Record<string, string>): void {
  for (const [name, content] of Object.entries(contents)) {
    if (content) setAttribute(findOrAdd("meta", { [kind]: name }), "content", content);
    else document.head.querySelector(`meta[${kind}="${name}"]`)?.remove();
  }
}

export function setCanonicalAddress(address: string): void {
  if (address) setAttribute(findOrAdd("link", { rel: "canonical" }), "href", address);
}

/** Sets a description in the vocabulary of schema.org. Null removes it. */
export function setStructuredData(id: string, data: object | null): void {
  if (!data) {
    document.getElementById(id)?.remove();
    return;
  }
  const tag = findOrAdd("script", { type: "application/ld+json", id });
  const text = JSON.stringify(data);
  if (tag.textContent !== text) tag.textContent = text;
}

function setAttribute(element: Element, name: string, value: string): void {
  if (element.getAttribute(name) !== value) element.setAttribute(name, value);
}

function findOrAdd(tag: string, marks: Record<string, string>): Element {
  const selector = Object.entries(marks).map(([name, value]) => `[${name}="${value}"]`);
  const found = document.head.querySelector(tag + selector.join(""));
  if (found) return found;
  const element = document.createElement(tag);
  for (const [name, value] of Object.entries(marks)) element.setAttribute(name, value);
  document.head.append(element);
  return element;
}
