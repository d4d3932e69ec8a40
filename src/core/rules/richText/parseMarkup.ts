/** What a store wrote, as nodes that run nothing and load nothing. */
export function parseMarkup(html: string): HTMLElement {
  // With its own beginning the body takes everything: a style or a blank at the front would go to the head.
  return new DOMParser().parseFromString(`<body>${html}`, "text/html").body;
}
