/*
 * Renders a fresh privacy policy, sets its page face, and returns a cleanup that works once and
 * takes the page out again.
 */
import "./publicPages.css";
import "./privacy.css";
import privacy from "./privacy";
import { createFragment, renderPage, showPageFace, type Unbind } from "./staticPage";

/** Shows the privacy policy. Each call renders a new copy, and the returned function removes it. */
export function mountQuorviPrivacyPage(root: HTMLElement): Unbind {
  return bindPrivacyPage(root, createFragment(root, privacy));
}

function bindPrivacyPage(root: HTMLElement, fragment?: DocumentFragment): Unbind {
  if (!root?.ownerDocument) throw new TypeError("Privacy root unavailable");
  // The new fragment is searched before the root, so an older copy in the root is not mistaken for
  // this one. It must happen before rendering, because inserting a fragment moves its nodes out
  // and leaves it empty.
  const main = [fragment, root].map((place) => place?.querySelector("main.quorvi-privacy")).find(Boolean);
  if (!main) throw new TypeError("Privacy view unavailable");
  if (fragment) renderPage(root, fragment);
  const restoreFace = showPageFace(root.ownerDocument, {
    marker: "privacy",
    themeColor: "#07090d",
    title: "Política de privacidad | Quorvi",
  });
  let isOver = false;
  return () => {
    if (isOver) return;
    isOver = true;
    restoreFace();
    if (fragment) main.remove();
  };
}
