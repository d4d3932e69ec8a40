/*
 * Draws the camera's video with a frame and messages over it, while `useCodeReader` does the
 * reading. That hook gets the video's ref and the reader's options, and its three flags choose the
 * help text, the check mark, and whether the error replaces the children. The frame follows the
 * size of the video on the page, which `useElementSize` watches.
 */
import { Check } from "lucide-react";
import { type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from "react";
import { ScannerError } from "./ScannerError";
import { getScanModeRules, type Size } from "./scanModes";
import { type CodeReaderOptions, useCodeReader } from "./useCodeReader";

/**
 * `CameraView` takes out what it draws itself and hands all the rest to the reader, so a new
 * reader option needs no change here.
 */
interface CameraViewProps extends CodeReaderOptions {
  title?: string;
  hint?: string;
  /** A class for the picture. */
  className?: string;
  /** Instructions. If the camera can't start, the reason stands here instead. */
  children: ReactNode;
}

/** The camera's picture, with the frame that a code is held to. */
export function CameraView({ title, hint, className = "", children, ...options }: CameraViewProps) {
  const videoRef = useRef<HTMLVideoElement>(null);
  const { hasFailed, needsHelp, hasJustRead } = useCodeReader(videoRef, options);
  const { measureBox } = getScanModeRules(options.scanMode);
  // The first render measures a box for 0 by 0, since the video isn't on the page yet.
  const box = measureBox(useElementSize(videoRef));
  // On a screen 800 px high, 68dvh gives 544 px for QR codes and 62dvh gives 496 px for the rest,
  // both within their limits at 16 px per rem.
  const height = options.scanMode === "qr" ? "h-[clamp(22rem,68dvh,36rem)]" : "h-[clamp(18rem,62dvh,34rem)]";
  return (
    <>
      <div
        className={`relative grid shrink-0 place-items-center overflow-hidden rounded-card bg-app ${height} ${className}`}
      >
        <video ref={videoRef} muted playsInline className="absolute inset-0 size-full object-cover" />
        <div
          aria-hidden
          className="relative rounded-card border-2 border-ink shadow-[0_0_0_100vmax_rgb(0_0_0/0.45)]"
          style={box}
        />
        {(title || hint) && (
          <div className="absolute inset-x-3 top-3 rounded-card bg-app/70 px-3 py-2 text-center">
            {title && <h2 className="font-semibold">{title}</h2>}
            {hint && <p className="text-small">{hint}</p>}
          </div>
        )}
        <div role="status" className="absolute inset-x-3 bottom-3 grid justify-items-center">
          {needsHelp && (
            <p className="rounded-card bg-app/70 px-3 py-2 text-center text-small">
              Limpia la camara, mejora la iluminacion o acerca el código al recuadro.
            </p>
          )}
        </div>
        {hasJustRead && (
          <span role="img" aria-label="Código leído" className="absolute rounded-full bg-good p-4 text-app">
            <Check size={48} />
          </span>
        )}
      </div>
      {hasFailed ? (
        <ScannerError>No se pudo iniciar la camara o cargar el lector. Revisa permisos e internet.</ScannerError>
      ) : (
        children
      )}
    </>
  );
}

function useElementSize(elementRef: RefObject<HTMLElement | null>): Size {
  const [size, setSize] = useState<Size>({ width: 0, height: 0 });
  useLayoutEffect(() => {
    const element = elementRef.current;
    if (!element) return;
    // The observer also reports once when it starts, which replaces the zeros. This is the size of
    // the element, not the resolution of the camera.
    const observer = new ResizeObserver(() => setSize({ width: element.clientWidth, height: element.clientHeight }));
    observer.observe(element);
    return () => observer.disconnect();
  }, [elementRef]);
  return size;
}
