import { type CSSProperties, useSyncExternalStore } from "react";

/**
 * The signed-in application's dark mode and store colours, for what is drawn outside its root element: modals, banners,
 * overlays. An online store that its owner has painted dark bears `data-quorvi-night`, and has them dark too.
 */
interface ShellTheme {
  isDark: boolean;
  style: CSSProperties;
}

const COLOURS = ["--store-primary-color", "--store-primary-contrast"];

let current: ShellTheme = { isDark: false, style: {} };

export function useShellTheme(): ShellTheme {
  return useSyncExternalStore(subscribe, readTheme, readTheme);
}

function subscribe(onChange: () => void): () => void {
  const shell = findShell();
  if (!shell) return () => {};
  const observer = new MutationObserver(onChange);
  observer.observe(shell, { attributes: true, attributeFilter: ["class", "style"] });
  return () => observer.disconnect();
}

/** Returns the same object until something changes, so that nothing is redrawn without need. */
function readTheme(): ShellTheme {
  const shell = findShell();
  const isDark = shell?.matches(".quorvi-dark, [data-quorvi-night]") ?? false;
  const style = Object.fromEntries(
    COLOURS.map((name) => [name, shell?.style.getPropertyValue(name) ?? ""]).filter(([, value]) => value),
  );
  const isSame = isDark === current.isDark && JSON.stringify(style) === JSON.stringify(current.style);
  if (!isSame) current = { isDark, style };
  return current;
}

function findShell(): HTMLElement | null {
  return document.querySelector<HTMLElement>(".quorvi-app-shell, [data-quorvi-night]");
}
