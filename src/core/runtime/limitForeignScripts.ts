/**
 * From now on this page runs scripts of no other sites than these. This only narrows the site's own policy, which also
 * governs scripts inside the page.
 */
export function limitForeignScripts(sources: readonly string[]): void {
  const policy = document.createElement("meta");
  policy.httpEquiv = "Content-Security-Policy";
  policy.content = `script-src 'self' 'unsafe-inline' 'wasm-unsafe-eval' ${sources.join(" ")}`;
  document.head.append(policy);
}
