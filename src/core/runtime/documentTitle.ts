/** Names the page for its tab and for whoever keeps its address. One without a name of its own keeps the page's. */
export function setDocumentTitle(title: string): void {
  if (title) document.title = title;
}
