import { useEffect, useMemo, useRef, useState } from "react";
import { buildPremiumCustomCodeDocument, clampPremiumCustomCodeHeight } from "../../store-design/customCode";
import { useKeyboardGuard } from "./useKeyboardGuard";

interface StoreCodeFrameProps {
  /** The code that the owner has written. */
  code: string;
  /** The height in pixels. The code can't change it. */
  height: unknown;
  /** Describes the function for people who can't see it. */
  title: string;
}

/**
 * Runs a store's own code in isolation. The frame opens a page of ours that has no rights either, and the code is sent
 * to it as a message. If the code were written into the surrounding page, that page's security policy would apply to
 * it, and might keep it from running.
 */
export function StoreCodeFrame({ code, height, title }: StoreCodeFrameProps) {
  const page = useMemo(() => buildPremiumCustomCodeDocument(code), [code]);
  // Running code can't be stopped, so new code gets a new frame.
  return <Frame key={page} page={page} height={clampPremiumCustomCodeHeight(height)} title={title} />;
}

function Frame({ page, height, title }: { page: string; height: number; title: string }) {
  const frame = useRef<HTMLIFrameElement>(null);
  const [state, setState] = useState<"empty" | "running" | "stopped">("empty");
  const isTypingElsewhere = useKeyboardGuard(frame, () => setState("stopped"));

  useEffect(() => {
    const send = ({ source, data }: MessageEvent) => {
      if (data !== "ready" || !source || source !== frame.current?.contentWindow) return;
      // A sandboxed frame has no origin that could be named as the target. The message is sent only once, so that pages
      // which the code opens later get nothing.
      window.removeEventListener("message", send);
      frame.current.contentWindow.postMessage(page, "*");
      setState("running");
    };
    window.addEventListener("message", send);
    return () => window.removeEventListener("message", send);
  }, [page]);

  if (state === "stopped")
    return <p className="py-4 text-center">Esta función se detuvo: interrumpía lo que escribías.</p>;
  return (
    <div className="relative">
      <iframe
        ref={frame}
        title={title}
        src="/frames/store-code.html"
        sandbox="allow-scripts"
        referrerPolicy="no-referrer"
        loading="lazy"
        // Hidden until it runs, since without a network the browser would show its own error page there.
        className={`block w-full border-0 ${state === "running" ? "" : "invisible"}`}
        style={{ height }}
      />
      {isTypingElsewhere && <div className="absolute inset-0" />}
    </div>
  );
}
