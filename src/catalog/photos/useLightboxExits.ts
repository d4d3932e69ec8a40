import { type RefObject, useEffect, useEffectEvent, useRef } from "react";
import { takeBackPresses } from "../../ui/backLayer/backPresses";
import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { useHeldPage } from "../../ui/modal/useHeldPage";
import { useKeysInside } from "../../ui/modal/useKeysInside";

interface LightboxExits {
  onClose: () => void;
  /** Turns to another photo with the arrow keys. */
  onTurn: (step: -1 | 1) => void;
}

/**
 * Handles all ways to close a photo in full screen: its button, the keys, "back" in the browser and on the phone, and
 * leaving the browser's full screen. Only the first one closes it. Returns the function that does.
 */
export function useLightboxExits(area: RefObject<HTMLElement | null>, { onClose, onTurn }: LightboxExits): () => void {
  const isClosing = useRef(false);
  const close = () => {
    if (isClosing.current) return;
    isClosing.current = true;
    if (document.fullscreenElement) void document.exitFullscreen().catch(() => {});
    onClose();
  };
  useBackLayer({
    id: "catalog:fullscreen-image",
    label: "Imagen en pantalla completa",
    priority: 1_300,
    isOpen: true,
    close,
    historyMark: "quorviPublicImageViewer",
  });
  useKeysInside(area, close);
  useHeldPage();

  const leave = useEffectEvent(close);
  const turn = useEffectEvent(onTurn);
  useEffect(() => {
    const { signal, end } = startListening();
    followKeys(signal, { Escape: () => leave(), ArrowLeft: () => turn(-1), ArrowRight: () => turn(1) });
    takeBackPresses({ handledBy: "catalog-fullscreen-image", decision: "closeFullscreenImage" }, signal, () => leave());
    followFullscreen(signal, () => leave());
    return end;
  }, []);
  return close;
}

function startListening() {
  const listening = new AbortController();
  return { signal: listening.signal, end: () => listening.abort() };
}

function followKeys(signal: AbortSignal, actions: Record<string, () => void>): void {
  const take = (event: KeyboardEvent) => {
    const act = actions[event.key];
    if (!act) return;
    event.preventDefault();
    event.stopPropagation();
    act();
  };
  window.addEventListener("keydown", take, { capture: true, signal });
}

function followFullscreen(signal: AbortSignal, leave: () => void): void {
  let wasFullscreen = document.fullscreenElement !== null;
  const follow = () => {
    const isFullscreen = document.fullscreenElement !== null;
    if (wasFullscreen && !isFullscreen) leave();
    wasFullscreen ||= isFullscreen;
  };
  document.addEventListener("fullscreenchange", follow, { signal });
}
