import { useState } from "react";
import { generateShortId } from "../../../core/rules/codes";
import { moveToTarget } from "../../../ui/gestures/moveToTarget";

/** Names each photo, so that a list can move it: by itself it is a text of megabytes, and may be there twice. */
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
    /** It takes the target's place. */
    moveTo: (key: string, target: string) => arrange(moveToTarget(keys, key, target)),
  };
}
