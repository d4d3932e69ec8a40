/*
 * Lets the picture be dragged inside a frame with the chosen proportions. A press remembers the
 * pointer and the crop's place, each move turns the distance from that press into percentages of
 * the frame, and the result goes to `drag`. The new `crop` then comes back through the props and
 * moves the picture.
 */
import { type PointerEvent, useRef } from "react";
import { type PremiumImageCrop, premiumImageAspectRatios, type StoredImage } from "../../../store-design/imageFraming";
import { PremiumBuilderImageViewport } from "../../storefront/layout/PremiumBuilderImageViewport";
import type { FramingActions } from "./useFraming";

interface ImageStageProps {
  image: Partial<StoredImage>;
  crop: PremiumImageCrop;
  actions: FramingActions;
}

interface Drag {
  clientX: number;
  clientY: number;
  x: number;
  y: number;
}

const USUAL_RATIO = "16 / 10";

/** Shows the picture as buyers will see it. It can be dragged within its frame. */
export function ImageStage({ image, crop, actions }: ImageStageProps) {
  const { startDrag, drag } = actions;
  // A ref, because the start of a drag is not drawn and must be readable at once by the next move.
  // Null means that no drag is going on.
  const from = useRef<Drag>(null);

  const start = (event: PointerEvent<HTMLDivElement>) => {
    event.preventDefault();
    // With the pointer captured, moves keep arriving after it has left the frame.
    event.currentTarget.setPointerCapture(event.pointerId);
    from.current = { clientX: event.clientX, clientY: event.clientY, x: crop.x, y: crop.y };
    startDrag();
  };
  const move = ({ currentTarget, clientX, clientY }: PointerEvent<HTMLDivElement>) => {
    const { current } = from;
    if (!current) return;
    const { width, height } = currentTarget.getBoundingClientRect();
    // Counts from the press, not from the last move, so errors don't add up. In a frame 400 wide,
    // going from 100 to 300 adds 200 / 400 * 100 = 50. Limits are not applied here: a longer drag
    // can pass on 200. `Math.max` avoids dividing by zero in a frame without size.
    drag({
      x: current.x + ((clientX - current.clientX) / Math.max(1, width)) * 100,
      y: current.y + ((clientY - current.clientY) / Math.max(1, height)) * 100,
    });
  };
  // May run twice for one drag, on release and on lost capture, which does no harm.
  const end = () => {
    from.current = null;
  };

  const ratio = premiumImageAspectRatios.find(({ id }) => id === crop.aspectRatio)?.ratio || USUAL_RATIO;
  return (
    <div className="grid min-h-0 flex-1 place-items-center [container-type:size]">
      <div
        data-premium-builder-image-drag-surface="true"
        data-quorvi-modal-swipe-ignore="true"
        onPointerDown={start}
        onPointerMove={move}
        onPointerUp={end}
        onPointerCancel={end}
        onLostPointerCapture={end}
        className="cursor-grab touch-none select-none outline-1 outline-line outline-dashed active:cursor-grabbing"
        // As large as the place allows, in any proportion.
        style={{ width: `min(100cqw, 100cqh * ${ratio})`, aspectRatio: ratio }}
      >
        <PremiumBuilderImageViewport
          settings={{ ...image, imageCrop: crop }}
          src={image.imageUrl ?? ""}
          alt={image.altText}
          frameClassName="size-full"
          // Lets the browser move the picture without painting it again.
          imageStyle={{ willChange: "transform" }}
          fallbackClassName="grid place-items-center text-muted"
        />
      </div>
    </div>
  );
}
