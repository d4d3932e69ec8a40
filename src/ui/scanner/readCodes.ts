import { createDetector } from "./createDetector";
import { getPrintedCode } from "./getPrintedCode";
import { openCamera } from "./openCamera";
import { getScanModeRules, type Size } from "./scanModes";

interface CodeReading {
  video: HTMLVideoElement;
  scanMode: string | undefined;
  isDesktop: boolean;
  /** Ends the reading and turns the camera off. */
  signal: AbortSignal;
  onStart(): void;
  onCode(code: string): void;
}

/** Shows the camera in the video and tells each code it sees, again with every picture. Fails if it can't start. */
export async function readCodes({ video, scanMode, isDesktop, signal, onStart, onCode }: CodeReading) {
  const { formats, framesPerSecond, measureBox } = getScanModeRules(scanMode);
  const detector = await createDetector(formats);
  if (signal.aborted) return;
  const camera = await openCamera({ isDesktop });
  try {
    if (signal.aborted) return;
    video.srcObject = camera;
    await video.play();
    if (!signal.aborted) onStart();
    const canvas = document.createElement("canvas");
    while (!signal.aborted) {
      // Unplugged or taken by another program: the last picture stays, and its code would count over and over.
      if (!camera.active) throw new Error("The camera is gone.");
      const nextFrame = new Promise((resolve) => setTimeout(resolve, 1_000 / framesPerSecond));
      const [found] = await detector.detect(drawBox(canvas, video, measureBox));
      if (found && !signal.aborted) onCode(getPrintedCode(found));
      await nextFrame;
    }
  } finally {
    for (const track of camera.getTracks()) track.stop();
  }
}

/**
 * Draws the part of the camera's picture that lies under the box, in the camera's own pixels. The video covers its
 * element, so two of its edges are hidden.
 */
function drawBox(canvas: HTMLCanvasElement, video: HTMLVideoElement, measureBox: (view: Size) => Size) {
  const view = { width: video.clientWidth, height: video.clientHeight };
  const box = measureBox(view);
  const scale = Math.max(view.width / video.videoWidth, view.height / video.videoHeight);
  const width = Math.min(video.videoWidth, Math.round(box.width / scale));
  const height = Math.min(video.videoHeight, Math.round(box.height / scale));
  // Only whole pixels: an offset of half a pixel blurs the thin lines of a small bar code until nothing is read.
  const [left, top] = [Math.floor((video.videoWidth - width) / 2), Math.floor((video.videoHeight - height) / 2)];
  Object.assign(canvas, { width, height });
  const context = canvas.getContext("2d", { willReadFrequently: true });
  context?.drawImage(video, left, top, width, height, 0, 0, width, height);
  return canvas;
}
