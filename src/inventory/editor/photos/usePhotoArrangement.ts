import { useState } from "react";
import { generateShortId } from "../../../core/rules/codes";
import { moveToTarget } from "../../../ui/gestures/moveToTarget";

/**
 * Gives each photo a key, so that a list can move it. The photo itself can't be the key, because it may be a text of
 * megabytes and appear twice.
 */
export function usePhotoArrangement(photos: readonly string[], changePhotos: (photos: string[]) => void) {
  const [known, setKnown] = useState<string[]>([]);
  const keys = photos.map((_, index) => known[index] ?? generateShortId());
  if (keys.length !== known.length) setKnown(keys);

  const arrange = (next: string[]) => {
    setKnown(next);
    changePhotos(next.map((key) => photos[keys.indexOf(key)] ?? ""));
  };
  return {
    keys,
    remove: (key: string) => arrange(keys.filter((other) => other !== key)),
    /** Moves a photo to the place of another one. */
    moveTo: (key: string, target: string) => arrange(moveToTarget(keys, key, target)),
  };
}
