/*
 * Runs the latest `handle` on a window event, without subscribing again at each render.
 */
import { useEffect, useEffectEvent } from "react";

export function useWindowEvent(name: string, handle: () => void): void {
  const run = useEffectEvent(handle);
  useEffect(() => {
    const listener = () => run();
    window.addEventListener(name, listener);
    return () => window.removeEventListener(name, listener);
  }, [name]);
}
