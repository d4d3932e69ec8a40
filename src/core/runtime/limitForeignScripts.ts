/**
 * From now on this page runs no scripts of other sites but these. It only takes away from what the site's own policy allows:
 * that one also sees to scripts inside the page, of which this one has nothing to say.
 */
export function limitForeignScripts(sources: readonly string[]): void {
  const policy = document.createElement("meta");
  policy.httpEquiv = "Content-Security-Policy";
  policy.content = `script-src 'self' 'unsafe-inline' 'wasm-unsafe-eval' ${sources.join(" ")}`;
  document.head.append(policy);
}
