import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { ShownWindow } from "../../../ui/shownWindow";
import { mirrorStyles } from "./mirrorStyles";
import { passKeysOn } from "./passKeysOn";
import "./canvas.css";

interface DeviceWindowProps {
  title: string;
  /** The width of the device's screen. */
  widthPx: number;
  /** The greatest width that the window may have in the designer. */
  mostPx: number;
  children: ReactNode;
}

/**
 * A document with an address of its own would have other rights, and one without a document type would be laid out in
 * the browser's old compatibility mode.
 */
const BLANK = '<!doctype html><html lang="es"><head></head><body></body></html>';

const LEAST_COMPUTER_PX = 1_024;

/**
 * Shows a page in a window that is as wide as the device's screen, scaled down where there is less room. So the page's
 * own rules for narrow and wide screens apply here, too.
 */
export function DeviceWindow({ title, widthPx, mostPx, children }: DeviceWindowProps) {
  const place = useRef<HTMLDivElement>(null);
  const frame = useRef<HTMLIFrameElement>(null);
  const roomPx = useWidth(place);
  const [loads, setLoads] = useState(0);
  const [shown, setShown] = useState<Window>();
  useEffect(() => {
    const inner = loads > 0 ? frame.current?.contentWindow : undefined;
    if (!inner || !frame.current) return;
    const end = new AbortController();
    passKeysOn(inner, frame.current, end.signal);
    void mirrorStyles(document, inner.document, end.signal).then(() => end.signal.aborted || setShown(inner));
    return () => end.abort();
  }, [loads]);

  useEffect(() => {
    shown?.document.documentElement.toggleAttribute("data-canvas-touch", widthPx < LEAST_COMPUTER_PX);
  }, [shown, widthPx]);

  const width = Math.min(mostPx, roomPx || mostPx);
  const scale = Math.min(1, width / widthPx);
  return (
    <div ref={place} className="min-h-0 w-full flex-1">
      <div
        className="mx-auto h-full overflow-clip rounded-control bg-white shadow-lg transition-[width] duration-200 motion-reduce:transition-none"
        style={{ width: widthPx * scale }}
      >
        <iframe
          ref={frame}
          title={title}
          srcDoc={BLANK}
          onLoad={() => setLoads((count) => count + 1)}
          className="block origin-top-left"
          style={{ width: widthPx, height: `${100 / scale}%`, transform: `scale(${scale})` }}
        />
      </div>
      {shown &&
        createPortal(
          <ShownWindow value={shown}>
            {/* Undoes the scale for the designer's own tools, so that they are as large here as around the page. */}
            <div className="contents" style={{ "--canvas-unscale": 1 / scale } as React.CSSProperties}>
              {children}
            </div>
          </ShownWindow>,
          shown.document.body,
        )}
    </div>
  );
}

function useWidth(place: React.RefObject<HTMLElement | null>) {
  const [widthPx, setWidthPx] = useState(0);
  useLayoutEffect(() => {
    const element = place.current;
    if (!element) return;
    const measure = () => setWidthPx(element.clientWidth);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [place]);
  return widthPx;
}
