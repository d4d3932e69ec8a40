import type { ReactNode } from "react";
import { createPortal } from "react-dom";
import { useShellTheme } from "../modal/shellTheme";

/** Puts what must lie above everything at the end of the page, in the application's colours. */
export function OverlayPortal({ children }: { children: ReactNode }) {
  const { isDark, style } = useShellTheme();
  return createPortal(
    <div data-quorvi-overlay-portal="true" className={isDark ? "quorvi-dark" : ""} style={style}>
      {children}
    </div>,
    document.body,
  );
}
