import { type ComponentProps, type CSSProperties, useState } from "react";
import { CatalogWatermarkOverlay } from "../../../inventory/media/watermark/CatalogWatermarkOverlay";
import { ProgressiveImage } from "../../photos/ProgressiveImage";

interface MarkedSampleProps extends ComponentProps<"div"> {
  /** One of the store's photos. Empty if it has none. */
  src: string;
  /** The available space as CSS lengths. The photo is as large as fits into it. */
  room: { width: string; height: string };
  /** The side length of the plain square that replaces a missing photo. */
  side: string;
  mark: ComponentProps<typeof CatalogWatermarkOverlay>;
}

const GROUND = "size-full bg-linear-to-br from-[#d1d5db] to-[#6b7280]";

/** Shows a photo as buyers will see it. */
export function MarkedSample({ src, room, side, mark, className = "", ...frame }: MarkedSampleProps) {
  /** The photo that has loaded, with its width divided by its height. */
  const [loaded, setLoaded] = useState({ src: "", ratio: 1 });
  const isThere = src !== "" && loaded.src === src;
  const size: CSSProperties = isThere
    ? { width: `min(${room.width}, ${room.height} * ${loaded.ratio})`, aspectRatio: loaded.ratio }
    : { width: side, aspectRatio: 1 };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a photo's own menu would offer to save it
    <div
      {...frame}
      onContextMenu={(event) => event.preventDefault()}
      className={`relative shrink-0 select-none overflow-hidden ${className}`}
      style={size}
    >
      {src ? (
        <ProgressiveImage
          src={src}
          loading="eager"
          iconSize={0}
          fallbackClassName={GROUND}
          onFinalLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
            setLoaded({ src, ratio: naturalWidth / naturalHeight || 1 })
          }
          onFinalError={() => setLoaded({ src: "", ratio: 1 })}
          className="size-full object-cover"
        />
      ) : (
        <div className={GROUND} />
      )}
      <CatalogWatermarkOverlay {...mark} />
    </div>
  );
}
