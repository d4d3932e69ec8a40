import { X } from "lucide-react";
import {
  type CSSProperties,
  type MouseEvent,
  type PointerEvent,
  type ReactNode,
  type SyntheticEvent,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { useBackLayer } from "../backLayer/useBackLayer";
import { activateVisualState, listenForEscape, lockBodyScroll } from "./modalEnvironment";
import { attachModalSwipe } from "./modalSwipeController";
import { useShellTheme } from "./shellTheme";
import { useFocusInside } from "./useFocusInside";
import { useModalKeyboard } from "./useModalKeyboard";

export interface QuorviModalProps {
  isOpen: boolean;
  /** Without it the modal can't be closed by the person: no button, no "back", no swipe. */
  onClose?: () => void;
  title?: ReactNode;
  children?: ReactNode;
  /** Class that limits the panel's width. */
  maxWidth?: string;
  /** Class with the stacking level; above a modal with a level of its own, pass a higher one. */
  zIndex?: string;
  /** On a phone the panel takes the whole height that can be seen. */
  mobileFull?: boolean;
  fullscreen?: boolean;
  overlayClassName?: string;
  panelStyle?: CSSProperties;
  bodyClassName?: string;
  headerClassName?: string;
  titleClassName?: string;
  closeClassName?: string;
  closeIconSize?: number;
  hideCloseButton?: boolean;
  hideHeader?: boolean;
  allowTouchScroll?: boolean;
  backLayerId?: string;
  backLayerLabel?: string;
  backLayerPriority?: number;
  disableBackLayer?: boolean;
  keyboardAware?: boolean;
  /** Leaves the page's marks and the phone's own bars as they are. */
  disableNativeVisualState?: boolean;
  disableOverlayBlur?: boolean;
  closeOnBackdrop?: boolean;
  entryAnimation?: "default" | "center-expand";
}

/** The one dialog of the application: a sheet on a phone, a panel in the middle elsewhere. */
export function QuorviModal(props: QuorviModalProps) {
  return props.isOpen ? createPortal(<OpenModal {...props} />, document.body) : null;
}

function OpenModal({
  onClose,
  title,
  children,
  maxWidth = "sm:max-w-lg",
  zIndex = "z-300",
  mobileFull = false,
  fullscreen = false,
  overlayClassName = "",
  panelStyle,
  bodyClassName = "",
  headerClassName = "",
  titleClassName = "text-title",
  closeClassName = "",
  closeIconSize = 20,
  hideCloseButton = false,
  hideHeader = false,
  allowTouchScroll = false,
  backLayerId = "",
  backLayerLabel = "",
  backLayerPriority = 1_000,
  disableBackLayer = false,
  keyboardAware = true,
  disableNativeVisualState = false,
  disableOverlayBlur = false,
  closeOnBackdrop = true,
  entryAnimation = "default",
}: QuorviModalProps) {
  const panelRef = useRef<HTMLDivElement>(null);
  const titleId = useId();
  const theme = useShellTheme();
  const keyboard = useModalKeyboard(panelRef, { isEnabled: keyboardAware, isFullscreen: fullscreen });
  const backdrop = useBackdropPress(closeOnBackdrop ? onClose : undefined);
  const layerLabel = backLayerLabel || (typeof title === "string" && title) || "Modal";
  useBackLayer({
    id: backLayerId,
    label: layerLabel,
    priority: backLayerPriority,
    isOpen: true,
    close: onClose,
    enabled: !disableBackLayer,
  });
  const [scrollPlace] = useState(() => ({ scrollX: window.scrollX, scrollY: window.scrollY }));
  useLayoutEffect(() => lockBodyScroll(scrollPlace), [scrollPlace]);
  useLayoutEffect(
    () => (disableNativeVisualState ? undefined : activateVisualState({ fullscreen })),
    [disableNativeVisualState, fullscreen],
  );
  useFocusInside(panelRef);
  useClosingGestures(panelRef, onClose);

  const { isCompact, hasOverflow, overlayStyle } = keyboard;
  const overlayClasses = [
    "quorvi-modal-overlay",
    theme.isDark && "quorvi-dark",
    isCompact && "quorvi-modal-keyboard-active",
    mobileFull && "quorvi-modal-overlay-mobile-full",
    fullscreen && "quorvi-modal-overlay-fullscreen",
    !disableOverlayBlur && "backdrop-blur-[2px]",
    zIndex,
    overlayClassName,
  ];
  const panelClasses = [
    "quorvi-modal-panel",
    !mobileFull && !fullscreen && "quorvi-modal-content-sized",
    mobileFull && "quorvi-modal-mobile-full",
    fullscreen && "quorvi-modal-fullscreen",
    isCompact && "quorvi-modal-keyboard-active",
    hasOverflow && "quorvi-modal-keyboard-overflow",
    hideHeader && "quorvi-modal-no-header",
    entryAnimation === "center-expand" && "quorvi-modal-center-expand",
    !fullscreen && maxWidth,
  ];

  return (
    <div
      className={joinClasses(overlayClasses)}
      style={{ ...theme.style, ...overlayStyle }}
      data-quorvi-modal-backdrop="true"
      data-quorvi-filter-swipe-ignore="true"
      data-quorvi-modal-touch-scroll={allowTouchScroll}
      {...keepEventsInside}
      {...backdrop}
    >
      <div
        ref={panelRef}
        role="dialog"
        aria-modal="true"
        aria-labelledby={title && !hideHeader ? titleId : undefined}
        aria-label={title && !hideHeader ? undefined : layerLabel}
        tabIndex={-1}
        className={joinClasses(panelClasses)}
        style={panelStyle}
        data-quorvi-modal-keyboard-active={isCompact}
        data-quorvi-modal-keyboard-overflow={hasOverflow}
        data-quorvi-modal-swipe-state="idle"
      >
        {onClose && !fullscreen && <span className="quorvi-modal-grabber" aria-hidden />}
        {!hideHeader && (
          <div className={`quorvi-modal-header ${headerClassName}`} data-quorvi-modal-header="true">
            <h2 id={titleId} className={`min-w-0 flex-1 break-words font-semibold leading-tight ${titleClassName}`}>
              {title}
            </h2>
            {onClose && !hideCloseButton && (
              <button
                type="button"
                aria-label="Cerrar"
                onClick={onClose}
                className={`grid size-11 shrink-0 place-items-center rounded-full text-muted hover:bg-surface-2 ${closeClassName}`}
              >
                <X size={closeIconSize} aria-hidden />
              </button>
            )}
          </div>
        )}
        <div className={`quorvi-modal-body quorvi-scroll-surface ${bodyClassName}`} data-quorvi-modal-body="true">
          {children}
        </div>
      </div>
    </div>
  );
}

function joinClasses(classes: (string | false)[]): string {
  return classes.filter(Boolean).join(" ");
}

const stopPropagation = (event: SyntheticEvent) => event.stopPropagation();

/** A modal opened from a card must not act on that card, though it is drawn as a part of it. */
const keepEventsInside = {
  onPointerDown: stopPropagation,
  onPointerMove: stopPropagation,
  onPointerUp: stopPropagation,
  onPointerCancel: stopPropagation,
  onClick: stopPropagation,
  onTouchStart: stopPropagation,
  onTouchMove: stopPropagation,
  onTouchEnd: stopPropagation,
  onTouchCancel: stopPropagation,
  onWheel: stopPropagation,
};

/** Closes for a press that begins and ends on the backdrop; a text selection dragged out of the panel doesn't. */
function useBackdropPress(close: (() => void) | undefined) {
  const press = useRef<{ pointerId: number; isComplete: boolean }>(undefined);
  const isOnBackdrop = ({ target, currentTarget }: SyntheticEvent) => target === currentTarget;
  return {
    onPointerDown(event: PointerEvent) {
      event.stopPropagation();
      press.current = isOnBackdrop(event) ? { pointerId: event.pointerId, isComplete: false } : undefined;
    },
    onPointerUp(event: PointerEvent) {
      event.stopPropagation();
      const isSame = isOnBackdrop(event) && press.current?.pointerId === event.pointerId;
      press.current = isSame ? { pointerId: event.pointerId, isComplete: true } : undefined;
    },
    onPointerCancel(event: PointerEvent) {
      event.stopPropagation();
      press.current = undefined;
    },
    onClick(event: MouseEvent) {
      event.stopPropagation();
      const isWhole = press.current?.isComplete || event.detail === 0;
      press.current = undefined;
      if (!isOnBackdrop(event) || !isWhole) return;
      event.preventDefault();
      close?.();
    },
  };
}

function useClosingGestures(panelRef: React.RefObject<HTMLDivElement | null>, onClose: (() => void) | undefined): void {
  const latestClose = useRef(onClose);
  useLayoutEffect(() => {
    latestClose.current = onClose;
  });
  const canClose = onClose !== undefined;
  useEffect(() => {
    const panel = panelRef.current;
    if (!canClose || !panel) return;
    const close = () => latestClose.current?.();
    const stopSwipe = attachModalSwipe(panel, close);
    const stopEscape = listenForEscape(close);
    return () => {
      stopSwipe();
      stopEscape();
    };
  }, [canClose, panelRef]);
}
