import { Image as ImageIcon } from "lucide-react";
import { type ImgHTMLAttributes, type SyntheticEvent, useEffect, useState } from "react";
import { sanitizeImageSource } from "../../core/rules/safeAddresses";
import { wasStoreLeftOpen } from "../../core/startup/lastUse";
import { readCachedImageObjectUrl } from "../../inventory/media/requestCache";

type ImageEvent = SyntheticEvent<HTMLImageElement>;

interface ProgressiveImageProps extends ImgHTMLAttributes<HTMLImageElement> {
  src: string;
  /** A thumbnail, which loads faster. */
  previewSrc?: string;
  /** The classes of the placeholder for a photo that can't be loaded. */
  fallbackClassName?: string;
  iconSize?: number;
  /** True for photos in a long list. The browser then loads them when they come into view. */
  deferRemotePreload?: boolean;
  onFinalLoad?: (event: ImageEvent, src: string) => void;
  onFinalError?: (event: ImageEvent, src: string) => void;
}

/**
 * Shows a photo to buyers. On a shop's own device, the stored copy is used if there is one. Otherwise the photo appears
 * when it has loaded completely. No copy is stored, because buyers' phones have no space for that.
 */
export function ProgressiveImage(props: ProgressiveImageProps) {
  const { src, previewSrc, fallbackClassName, iconSize = 36, deferRemotePreload = false, ...image } = props;
  const { onFinalLoad, onFinalError, loading = "lazy", alt = "", className = "", style, ...attributes } = image;
  const address = sanitizeImageSource(src);
  const isDeferred = deferRemotePreload && loading === "lazy";
  const { shown, show, fail } = useShownSource(address, sanitizeImageSource(previewSrc), isDeferred);

  if (!shown) {
    const placeholder = `quorvi-product-placeholder grid place-items-center bg-surface-2 text-muted/45 ${className}`;
    return (
      <div className={fallbackClassName || placeholder} style={style}>
        <ImageIcon size={iconSize} strokeWidth={1.4} aria-hidden />
      </div>
    );
  }
  const finishLoading = (event: ImageEvent) => {
    attributes.onLoad?.(event);
    if (shown.isFinal) onFinalLoad?.(event, src);
  };
  const handleError = (event: ImageEvent) => {
    attributes.onError?.(event);
    // If only the preview or the stored copy failed, the photo itself is tried.
    if (shown.src !== address) return show(address);
    if (shown.isFinal) onFinalError?.(event, src);
    fail();
  };
  return (
    <img
      {...attributes}
      // This must come before the source, because browsers start loading as soon as they know it.
      loading={loading}
      decoding="async"
      src={shown.src}
      alt={alt}
      style={style}
      draggable={false}
      onLoad={finishLoading}
      onError={handleError}
      className={`select-none [-webkit-touch-callout:none] [-webkit-user-drag:none] ${className}`}
    />
  );
}

interface ShownSource {
  src: string;
  isFinal: boolean;
}

interface ShownState {
  address: string;
  shown?: ShownSource;
}

/**
 * Decides what is shown of a photo:
 *
 *   the preview, or nothing ──> the device's copy, or else the photo when it has loaded ──fails──> nothing
 *   on a buyer's phone, without a preview: the photo ──fails──> nothing
 */
function useShownSource(address: string, preview: string, isDeferred: boolean) {
  const isAtOnce = preview === address || (isDeferred && !preview);
  // Only a shop's device has stored copies. Searching for them takes a tenth of a second, which buyers needn't wait
  // for.
  const [isCopyLikely] = useState(wasStoreLeftOpen);
  const isPlain = isAtOnce && !isCopyLikely;
  const [state, setState] = useState<ShownState>(isPlain ? showWhole(address) : { address: "" });
  const show = (src: string, isFinal = true) => setState({ address, shown: { src, isFinal } });

  useEffect(() => {
    if (isPlain) return setState((now) => (now.address === address ? now : showWhole(address)));
    let isWanted = true;
    const hasPreview = preview !== "" && preview !== address;
    setState({ address, shown: hasPreview ? { src: preview, isFinal: false } : undefined });
    const finish = (src: string) => isWanted && setState({ address, shown: { src, isFinal: true } });
    void findSource(address, { isAtOnce }).then(finish);
    return () => {
      isWanted = false;
    };
  }, [address, preview, isAtOnce, isPlain]);

  // The state may still belong to the previous photo, which must not be shown.
  const shown = state.address === address && state.shown?.src ? state.shown : undefined;
  return { shown, show, fail: () => setState({ address }) };
}

const showWhole = (address: string): ShownState => ({ address, shown: { src: address, isFinal: true } });

/**
 * Returns the address to show. It is also returned for a photo that fails to load, because the visible image handles
 * that error.
 */
async function findSource(address: string, { isAtOnce }: { isAtOnce: boolean }): Promise<string> {
  const copy = address && (await readCachedImageObjectUrl(address).catch(() => ""));
  if (!copy && address && !isAtOnce) await loadBeside(address);
  return copy || address;
}

async function loadBeside(address: string): Promise<void> {
  const image = new Image();
  image.decoding = "async";
  image.src = address;
  await image.decode().catch(() => {});
}
