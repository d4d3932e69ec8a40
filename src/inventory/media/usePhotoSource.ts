import { useEffect, useRef, useState } from "react";
import { cacheInventoryMediaFromUrl, readCachedInventoryMedia, readMemoryCachedInventoryMedia } from "./mediaCache";
import type { InventoryMediaDescriptor, MediaCopyType } from "./mediaDescriptor";
import { readCachedImageObjectUrl } from "./requestCache";
import { MEDIA_CACHE_WARMED_EVENT } from "./warmCache";

const MAX_RETRIES = 2;
const RETRY_PAUSE_MS = 300;

type Phase = { name: "looking" } | { name: "shown"; src: string } | { name: "failed" };

/**
 * Finds the source from which a photo is drawn:
 *
 *   looking ──> the device's copy, else the cloud's ──fails──> a pause, twice ──> looking
 *                                                        └──> then until there is a network again
 *
 * A photo from the cloud is copied to the device for the next time. The hook handles a single photo. To show another
 * one, the element needs another `key`.
 */
export function usePhotoSource(photo: InventoryMediaDescriptor, type: MediaCopyType) {
  const [phase, setPhase] = useState<Phase>(() => {
    const src = readMemoryCachedInventoryMedia(photo, type);
    return src ? { name: "shown", src } : { name: "looking" };
  });
  const failures = useRef(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: it stays the same photo, though its record changes
  useEffect(() => {
    if (phase.name !== "looking") return;
    let isWanted = true;
    void findLocalCopy(photo, type).then((copy) => isWanted && setPhase({ name: "shown", src: copy || photo.url }));
    return () => {
      isWanted = false;
    };
  }, [phase]);

  useEffect(() => {
    if (phase.name !== "failed") return;
    const lookAgain = () => setPhase({ name: "looking" });
    const startOver = () => {
      failures.current = 0;
      lookAgain();
    };
    const mayRetry = failures.current <= MAX_RETRIES;
    const timer = mayRetry ? setTimeout(lookAgain, RETRY_PAUSE_MS * failures.current) : undefined;
    const occasions = ["online", MEDIA_CACHE_WARMED_EVENT];
    for (const occasion of occasions) window.addEventListener(occasion, startOver);
    return () => {
      clearTimeout(timer);
      for (const occasion of occasions) window.removeEventListener(occasion, startOver);
    };
  }, [phase]);

  const src = phase.name === "shown" ? phase.src : "";
  return {
    src,
    onLoad() {
      failures.current = 0;
      if (!src.startsWith("data:")) void cacheInventoryMediaFromUrl(photo, type);
    },
    onError() {
      // If a copy can't be read, the cloud's photo is tried without a pause.
      if (src !== photo.url) return setPhase({ name: "shown", src: photo.url });
      failures.current++;
      setPhase({ name: "failed" });
    },
  };
}

async function findLocalCopy(photo: InventoryMediaDescriptor, type: MediaCopyType): Promise<string> {
  return (await readCachedInventoryMedia(photo, type)) || (await readCachedImageObjectUrl(photo.url));
}
