/*
 * Shows a menu that is in the header only while it is open. `menu` holds the open element and is
 * the state that the handlers consult; `openMenu` sets it and `closeMenu` clears it. The listener
 * for presses outside lives from opening to closing, while the other three share one abort signal
 * and last until the returned function runs.
 */
import { armGhostClickGuard } from "../ui/gestures/ghostClickGuard";

/** Activates the home page's menu on phones and tablets. Its markup is in `template` elements of the page. */
export function bindMobileMenu(main: HTMLElement): () => void {
  const document = main.ownerDocument;
  const button = main.querySelector<HTMLElement>(".quorvi-landing-nav__menu");
  const header = main.querySelector<HTMLElement>(".quorvi-landing-nav");
  const release = new AbortController();
  let menu: Element | undefined;

  const cloneTemplate = (name: string) => {
    const template = main.querySelector<HTMLTemplateElement>(`template[data-landing-${name}]`);
    return template?.content.cloneNode(true) ?? "";
  };
  const showButtonAs = (state: "open" | "closed") => {
    button?.setAttribute("aria-expanded", String(state === "open"));
    button?.setAttribute("aria-label", state === "open" ? "Cerrar menú" : "Abrir menú");
    button?.replaceChildren(cloneTemplate(state === "open" ? "menu-close" : "menu-open"));
  };

  function openMenu(): void {
    header?.querySelector(".quorvi-landing-nav__mobile")?.remove();
    showButtonAs("open");
    header?.append(cloneTemplate("mobile-menu"));
    menu = header?.querySelector(".quorvi-landing-nav__mobile") ?? undefined;
    // The capture phase notices a press even if an element stops it from bubbling.
    document.addEventListener("pointerdown", closeFromOutside, true);
  }

  function closeMenu(): void {
    if (!menu) return;
    menu.remove();
    menu = undefined;
    showButtonAs("closed");
    document.removeEventListener("pointerdown", closeFromOutside, true);
  }

  function closeFromOutside(event: PointerEvent): void {
    const target = event.target as Node | null;
    // A press on the button is left to its click. Closing here would make `toggleMenu` open the
    // menu again.
    if (button?.contains(target) || menu?.contains(target)) return;
    armGhostClickGuard(event);
    closeMenu();
  }

  const closeByKey = ({ key }: KeyboardEvent) => {
    if (key !== "Escape" || !menu) return;
    closeMenu();
    // The link that had the focus is gone.
    button?.focus();
  };

  const toggleMenu = () => (menu ? closeMenu() : openMenu());
  const closeAfterJump = ({ target }: Event) => {
    const link = target instanceof Element ? target.closest("a") : null;
    // `contains(null)` is false, so clicks outside a link end here. Links to other pages leave the
    // menu open.
    if (menu?.contains(link) && link?.getAttribute("href")?.startsWith("#")) closeMenu();
  };
  button?.addEventListener("click", toggleMenu, { signal: release.signal });
  main.addEventListener("click", closeAfterJump, { signal: release.signal });
  document.addEventListener("keydown", closeByKey, { signal: release.signal });
  return () => {
    release.abort();
    closeMenu();
  };
}
