/** Parses what a store wrote into nodes that run nothing and load nothing. */
export function parseMarkup(html: string): HTMLElement {
  // With an explicit body, a style or a blank at the beginning stays in it. Otherwise it would go to the head.
  return new DOMParser().parseFromString(`<body>${html}`, "text/html").body;
}
