import { withTimeout } from "../../core/runtime/timeLimits";

/** Fails when the address holds no picture that this browser can read. */
export function loadImage(src: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    // Without this a canvas that shows a picture from elsewhere can't be saved.
    if (/^https?:/i.test(src)) image.crossOrigin = "anonymous";
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error("image-load-failed"));
    image.src = src;
  });
}

const CHECK_LIMIT_MS = 3_500;

/** Whether there is a picture at the address, and something on it. */
export function canLoadImage(src: string): Promise<boolean> {
  return withTimeout(loadImage(src), CHECK_LIMIT_MS).then(
    ({ naturalWidth, naturalHeight }) => naturalWidth > 0 && naturalHeight > 0,
    () => false,
  );
}
