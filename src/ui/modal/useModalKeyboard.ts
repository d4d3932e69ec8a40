import { type CSSProperties, type RefObject, useEffect, useLayoutEffect, useRef, useState } from "react";
import { useKeyboardViewportState } from "./keyboardViewportStore";
import { createModalKeyboardController, type ModalKeyboardController } from "./modalKeyboardController";
import { getModalKeyboardOverflow, getVisibleViewportBounds } from "./modalKeyboardGeometry";

/** Room between the panel and the edge of what can be seen. */
const GAP_PX = 12;

interface ModalKeyboardLayout {
  isCompact: boolean;
  /** The compact content doesn't fit. */
  hasOverflow: boolean;
  /** Keeps the overlay to the band above the keyboard. */
  overlayStyle: CSSProperties;
}

export function useModalKeyboard(
  panelRef: RefObject<HTMLElement | null>,
  { isEnabled, isFullscreen }: { isEnabled: boolean; isFullscreen: boolean },
): ModalKeyboardLayout {
  const state = useKeyboardViewportState(isEnabled);
  const [isCompact, setIsCompact] = useState(false);
  const [hasOverflow, setHasOverflow] = useState(false);
  const controller = useRef<ModalKeyboardController>(undefined);
  const latestState = useRef(state);
  const headerHeight = useRef(0);
  /** The tallest window seen while nobody was typing. */
  const layoutHeight = useRef(0);
  if (isEnabled && !isCompact) layoutHeight.current = Math.max(layoutHeight.current, window.innerHeight);

  useEffect(() => {
    const panel = panelRef.current;
    if (!panel || !isEnabled) return;
    controller.current = createModalKeyboardController(panel, latestState.current, setIsCompact);
    return () => {
      controller.current?.stop();
      controller.current = undefined;
    };
  }, [panelRef, isEnabled]);

  useEffect(() => {
    latestState.current = state;
    controller.current?.updateViewport(state, layoutHeight.current);
  }, [state]);

  const { top, bottom, height } = getVisibleViewportBounds(state, layoutHeight.current);
  const availableHeight = Math.max(1, Math.floor((height || window.innerHeight) - GAP_PX));

  const canOverflow = isCompact && !isFullscreen;
  // This runs after every drawing, since typed or unfolded content can change the height. Measuring takes a frame on
  // cheap phones, so it is done only if needed.
  useLayoutEffect(() => {
    if (!canOverflow) return;
    const panel = panelRef.current;
    const header = panel?.querySelector<HTMLElement>("[data-quorvi-modal-header]");
    headerHeight.current = header?.offsetHeight || headerHeight.current;
    setHasOverflow(getModalKeyboardOverflow(panel, availableHeight, headerHeight.current));
  });

  if (!isCompact) return { isCompact, hasOverflow: false, overlayStyle: {} };
  const band = isFullscreen
    ? {}
    : { top: Math.round(top), bottom: Math.max(0, Math.round(window.innerHeight - bottom)) };
  const variables = {
    "--quorvi-modal-visible-top": `${Math.round(top)}px`,
    "--quorvi-modal-visible-bottom": `${Math.round(bottom)}px`,
    "--quorvi-modal-keyboard-available-height": `${availableHeight}px`,
  };
  return {
    isCompact,
    hasOverflow: hasOverflow && canOverflow,
    overlayStyle: { ...band, ...variables } as CSSProperties,
  };
}
