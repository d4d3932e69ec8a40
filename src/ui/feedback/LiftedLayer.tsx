import { type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { useShellTheme } from "../modal/shellTheme";

interface LiftedLayerProps {
  /** True to show it above everything else, false to show it in its own place on the page. */
  isLifted: boolean;
  children: ReactNode;
}

/**
 * Shows its content in the page or above it. The content survives the change, so that turning a phone closes no dialog
 * and loses no typed word.
 */
export function LiftedLayer({ isLifted, children }: LiftedLayerProps) {
  const { isDark, style } = useShellTheme();
  const placeRef = useRef<HTMLDivElement>(null);
  const [host] = useState(() => document.createElement("div"));
  useLayoutEffect(() => {
    const parent = isLifted ? document.body : placeRef.current;
    if (parent) move(host, parent);
  }, [host, isLifted]);
  useLayoutEffect(() => () => host.remove(), [host]);
  return (
    <div ref={placeRef}>
      {createPortal(
        <div data-quorvi-overlay-portal="true" className={isDark ? "quorvi-dark" : ""} style={style}>
          {children}
        </div>,
        host,
      )}
    </div>
  );
}

/** Newer browsers keep the focus and what was scrolled. */
function move(element: Element, parent: Element): void {
  if (element.isConnected && "moveBefore" in parent) parent.moveBefore(element, null);
  else parent.append(element);
}
