import { useId, useLayoutEffect, useRef } from "react";
import { useBackLayerContext } from "./BackLayerProvider";
import { type BackLayer, sanitizeBackLayerId } from "./backLayerController";
import { useOverlayEntry } from "./useOverlayEntry";

interface BackLayerUse extends Omit<BackLayer, "id" | "isOpen"> {
  id?: string;
  isOpen: boolean;
  enabled?: boolean;
  /** The address of a buyers' page opens it, and has an entry in the history already. */
  hasAddress?: boolean;
  /** The name in the history of a layer without an address there. */
  historyMark?: string;
}

/** While it is open, the next press on "back" closes this layer. */
export function useBackLayer(layer: BackLayerUse): void {
  const { id = "", label, priority = 0, isOpen, close, enabled = true } = layer;
  const controller = useBackLayerContext();
  const instanceId = useId();
  const layerId = sanitizeBackLayerId(id) || sanitizeBackLayerId(`layer-${instanceId}`);
  const latestClose = useRef(close);
  useLayoutEffect(() => {
    latestClose.current = close;
  });

  const isRegistered = enabled && isOpen && close !== undefined;
  useLayoutEffect(() => {
    if (!isRegistered) return;
    return controller?.registerLayer({
      id: layerId,
      label,
      priority,
      close: (detail) => latestClose.current?.(detail),
    });
  }, [controller, isRegistered, label, layerId, priority]);
  useOverlayEntry(layer.historyMark ?? layerId, isRegistered && !layer.hasAddress, () =>
    close?.({ source: "popstate", layer: { id: layerId, label, priority } }),
  );
}
