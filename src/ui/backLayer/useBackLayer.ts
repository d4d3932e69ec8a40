import { useId, useLayoutEffect, useRef } from "react";
import { useBackLayerContext } from "./BackLayerProvider";
import { type BackLayer, sanitizeBackLayerId } from "./backLayerController";

interface BackLayerUse extends Omit<BackLayer, "id" | "isOpen"> {
  id?: string;
  isOpen: boolean;
  enabled?: boolean;
}

/** While it is open, the next press on "back" closes this layer. */
export function useBackLayer({ id = "", label, priority = 0, isOpen, close, enabled = true }: BackLayerUse): void {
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
}
