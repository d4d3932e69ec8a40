/*
 * Loads the QR code and the logo of a poster separately and draws them on a canvas together with
 * the current settings. The code is loaded again when its address or colours change, the logo
 * once. Failures become a text for the user instead of an exception. The poster is ready when
 * nothing failed and both loads have ended.
 */
import { useEffect, useRef, useState } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { withTimeout } from "../../core/runtime/timeLimits";
import { loadImage } from "../../ui/images/loadImage";
import { createQrCodeSvgDataUrl } from "../../ui/qrCode/createQrCodeSvgDataUrl";
import { type CatalogQrPoster, drawCatalogQrPoster } from "./drawPoster";
import { loadPosterLogo, type PosterLogo } from "./posterLogo";

interface ShownPoster extends Omit<CatalogQrPoster, "code" | "logo"> {
  store: StoreRecord;
  catalogUrl: string;
}

const CANT_DRAW = "No se pudo generar la imagen del QR. Revisa el logo o intenta de nuevo.";

/** Draws the poster again whenever something on it changes. `isReady` is true when all of its parts are loaded. */
export function usePoster({ store, catalogUrl, ...poster }: ShownPoster) {
  const canvasRef = useRef<HTMLCanvasElement>(null);
  const { code, fault } = useCode(catalogUrl, poster.settings);
  const logo = useLogo(store);
  const [canDraw, setCanDraw] = useState(true);
  // Without a list of dependencies this runs after each render, because `poster` is a new object
  // every time. Setting `canDraw` to the value it already has doesn't start an endless round of
  // renders.
  useEffect(() => {
    if (!code || !canvasRef.current) return;
    try {
      drawCatalogQrPoster(canvasRef.current, { ...poster, code, logo });
      setCanDraw(true);
    } catch {
      setCanDraw(false);
    }
  });
  const shownFault = fault || (canDraw ? "" : CANT_DRAW);
  // A logo of null counts as loaded, since that is how a failed load ends. Only undefined means
  // that it is still awaited.
  return { canvasRef, fault: shownFault, isReady: !shownFault && code !== undefined && logo !== undefined };
}

interface LoadedCode {
  /** Identifies the address and the colours of the code. */
  key: string;
  code?: HTMLImageElement;
  fault?: string;
}

/** Loads the QR code. The result is empty until there is one for this address and these colours. */
function useCode(catalogUrl: string, { qrColor, backgroundColor }: CatalogQrPoster["settings"]): Partial<LoadedCode> {
  const [loaded, setLoaded] = useState<LoadedCode>();
  const key = [catalogUrl, qrColor, backgroundColor].join(" ");
  useEffect(() => {
    let isAwaited = true;
    // An outcome that arrives after the address or colours changed, or after unmounting, is
    // dropped. Otherwise a slow older code could replace a newer one.
    const finish = (outcome: Omit<LoadedCode, "key">) => isAwaited && setLoaded({ key, ...outcome });
    loadCode(catalogUrl, { darkColor: qrColor, lightColor: backgroundColor }).then(finish);
    return () => {
      isAwaited = false;
    };
  }, [key, catalogUrl, qrColor, backgroundColor]);
  // In the render right after a change the state still holds the previous code, so its key is
  // compared before it is used.
  return loaded?.key === key ? loaded : {};
}

const LOAD_LIMIT_MS = 4_200;

/**
 * Doesn't reject: a failure to build the code or to load its image is returned as a fault, so the
 * caller needs no error handler.
 */
async function loadCode(catalogUrl: string, colours: { darkColor: string; lightColor: string }) {
  let address: string;
  try {
    address = createQrCodeSvgDataUrl(catalogUrl, colours);
  } catch {
    return { fault: "Este enlace es demasiado largo para un código QR. Cópialo y compártelo como texto." };
  }
  return withTimeout(loadImage(address), LOAD_LIMIT_MS).then(
    (code) => ({ code }),
    () => ({ fault: CANT_DRAW }),
  );
}

/** Loads the store's logo. Undefined while it is loading. */
function useLogo(store: StoreRecord): PosterLogo | null | undefined {
  const [logo, setLogo] = useState<PosterLogo | null>();
  // Keeps the store of the first render, so that a new store object, such as after saved settings,
  // doesn't load the logo again.
  const [shownStore] = useState(store);
  useEffect(() => {
    loadPosterLogo(shownStore).then(setLogo, () => setLogo(null));
  }, [shownStore]);
  return logo;
}
