/*
 * Renders its children as a modal dialog in a portal on the body, outside the layout of the screen
 * that opened it. It has no closed state: it is open for as long as it is mounted, and going back
 * calls the caller's close function, which has to unmount it.
 */
import { type ReactNode, Suspense, useLayoutEffect, useRef } from "react";
import { createPortal } from "react-dom";
import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { useShellTheme } from "../../ui/modal/shellTheme";
import { useHeldPage } from "../../ui/modal/useHeldPage";
import { useKeysInside } from "../../ui/modal/useKeysInside";
import { ScreenLoading } from "../../ui/ScreenLoading";

/** Shows the designer of the online store over the whole page, but below the dialogs that open in it. */
export function DesignerOverlay({ onClose, children }: { onClose: () => void; children: ReactNode }) {
  const { isDark, style } = useShellTheme();
  const layer = useRef<HTMLDivElement>(null);
  useBackLayer({
    id: "admin:catalog:premium-builder",
    label: "Disenador web premium",
    priority: 950,
    isOpen: true,
    close: onClose,
  });
  useHeldPage();
  useKeysInside(layer, undefined);
  // The mark is on the body before the browser paints the overlay, and the cleanup takes it off at
  // unmount.
  useLayoutEffect(() => {
    document.body.dataset.quorviPremiumBuilderPortal = "true";
    return () => {
      delete document.body.dataset.quorviPremiumBuilderPortal;
    };
  }, []);
  // The theme's class and style are set again here, because the element doesn't sit inside the
  // shell's own.
  return createPortal(
    <div
      ref={layer}
      role="dialog"
      aria-modal="true"
      aria-label="Disenador web premium en pantalla completa"
      tabIndex={-1}
      data-premium-builder-fullscreen-overlay="true"
      data-premium-builder-body-portal="true"
      className={`fixed inset-0 z-290 bg-app text-ink outline-none ${isDark ? "quorvi-dark" : ""}`}
      style={style}
    >
      <Suspense fallback={<DesignerLoading />}>{children}</Suspense>
    </div>,
    document.body,
  );
}

export const DesignerLoading = () => <ScreenLoading label="Abriendo el diseñador..." />;
