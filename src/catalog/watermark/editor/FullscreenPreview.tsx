/*
 * Covers the screen with the marked photo on black, for looking and not for editing. It exists
 * only while it is shown: the parent mounts it to open it, and each way of closing ends in
 * `onClose`, which makes the parent remove it. For that time it takes part in the back handling,
 * the keyboard handling and the holding of the page beneath.
 */
import { X } from "lucide-react";
import { useRef } from "react";
import { createPortal } from "react-dom";
import type { CatalogWatermarkSettings } from "../../../inventory/media/watermark/watermarkSettings";
import { useBackLayer } from "../../../ui/backLayer/useBackLayer";
import { useHeldPage } from "../../../ui/modal/useHeldPage";
import { useKeysInside } from "../../../ui/modal/useKeysInside";
import { PhotoButton } from "../../photos/PhotoButton";
import { MarkedSample } from "./MarkedSample";

interface FullscreenPreviewProps {
  settings: CatalogWatermarkSettings;
  sampleImage: string;
  onClose: () => void;
}

/** Shows only the watermarked photo, over the editor. */
export function FullscreenPreview({ settings, sampleImage, onClose }: FullscreenPreviewProps) {
  // The dialog's element, for the keyboard hook. Inside this function the name hides the browser's
  // global `window`.
  const window = useRef<HTMLDivElement>(null);
  const label = "Vista completa de marca de agua";
  // Always open, as the component is mounted only then. The priority is higher than the editor's
  // 945 because this layer lies on top of it.
  useBackLayer({ id: "catalog:watermark-preview", label, priority: 1_200, isOpen: true, close: onClose });
  useKeysInside(window, onClose);
  useHeldPage();
  // Drawn in the body, so that the editor's clipped panel doesn't confine it, at a level above the
  // editor (770) and its menus (1005). React still passes events from here up to the component's
  // parents in the editor. The photo fits into 96% by 94% of the screen: on 400 by 800px that is
  // 384 by 752px, so a photo of ratio 1.5 becomes 384px wide and 256px high. The mark isn't
  // interactive here, so no gesture handlers are needed.
  return createPortal(
    <div
      ref={window}
      role="dialog"
      aria-modal="true"
      aria-label={label}
      tabIndex={-1}
      className="fixed inset-0 z-1010 grid h-dvh place-items-center bg-[#000000] outline-none"
    >
      <MarkedSample
        src={sampleImage}
        room={{ width: "96vw", height: "94dvh" }}
        side="80vmin"
        mark={{ settings, variant: "fullscreen" }}
      />
      <PhotoButton
        icon={X}
        label="Cerrar pantalla completa"
        onClick={onClose}
        className="top-[calc(0.75rem+var(--quorvi-safe-top))]! right-3 translate-y-0!"
      />
    </div>,
    document.body,
  );
}
