import { type AnimationEvent, type HTMLAttributes, useEffect, useState } from "react";

const ENTERING_MS = 420;

/** Lets the application appear softly the first time, in the way of the start-up screen that it replaces. */
export function AppReadyContainer({ className = "", onAnimationEnd, ...attributes }: HTMLAttributes<HTMLDivElement>) {
  const [isReady, setIsReady] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsReady(true), ENTERING_MS);
    return () => clearTimeout(timer);
  }, []);
  const endEntering = (event: AnimationEvent<HTMLDivElement>) => {
    if (event.target === event.currentTarget && event.animationName === "quorviStartupContentIn") setIsReady(true);
    onAnimationEnd?.(event);
  };
  return (
    <div
      {...attributes}
      onAnimationEnd={endEntering}
      className={`${className} ${isReady ? "" : "quorvi-app-ready-enter"}`}
    />
  );
}
