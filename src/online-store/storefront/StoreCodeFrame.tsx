import { useEffect, useMemo, useRef, useState } from "react";
import { buildPremiumCustomCodeDocument, clampPremiumCustomCodeHeight } from "../../store-design/customCode";
import { useKeyboardGuard } from "./useKeyboardGuard";

interface StoreCodeFrameProps {
  /** What the owner has written. */
  code: string;
  /** In pixels. The code can't change it. */
  height: unknown;
  /** For who can't see what it draws. */
  title: string;
}

/**
 * A store's own code, apart from everything: it may run, and nothing else. The frame opens a page of ours that has no rights
 * either, and gets the code from here: written into the page around it, the code would run with that page's policy or not at
 * all.
 */
export function StoreCodeFrame({ code, height, title }: StoreCodeFrameProps) {
  const page = useMemo(() => buildPremiumCustomCodeDocument(code), [code]);
  // Code that runs already can't be taken back: another code gets another frame.
  return <Frame key={page} page={page} height={clampPremiumCustomCodeHeight(height)} title={title} />;
}

function Frame({ page, height, title }: { page: string; height: number; title: string }) {
  const frame = useRef<HTMLIFrameElement>(null);
  const [state, setState] = useState<"empty" | "running" | "stopped">("empty");
  const isTypingElsewhere = useKeyboardGuard(frame, () => setState("stopped"));

  useEffect(() => {
    const send = ({ source, data }: MessageEvent) => {
      if (data !== "ready" || !source || source !== frame.current?.contentWindow) return;
      // A frame without rights has no address that could be named here. What the code opens later gets nothing.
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
        // Without a network the browser would put its own notice there.
        className={`block w-full border-0 ${state === "running" ? "" : "invisible"}`}
        style={{ height }}
      />
      {isTypingElsewhere && <div className="absolute inset-0" />}
    </div>
  );
}
