import { type RefObject, useEffect, useEffectEvent, useRef, useState } from "react";
import { quorviLogger } from "../../core/diagnostics/quorviLogger";
import { playScanBeep } from "../../core/runtime/sounds";
import { readCodes } from "./readCodes";

export interface CodeReaderOptions {
  scanMode?: string;
  isDesktop: boolean;
  /** If false, the camera stops after the first code. */
  keepOpen: boolean;
  /** If false, the camera runs but its codes are ignored. */
  isReading: boolean;
  onCode: (code: string) => void;
}

const HELP_DELAY_MS = 3_000;
const HELP_PAUSE_AFTER_CODE_MS = 950;
const MARK_MS = 850;
/** A code that stays in front of the camera counts again only after this time. */
const REPEAT_MS = 1_400;

/** Runs the camera in the video for as long as both are on the page. */
export function useCodeReader(videoRef: RefObject<HTMLVideoElement | null>, options: CodeReaderOptions) {
  const { scanMode, isDesktop, keepOpen } = options;
  const [hasFailed, setHasFailed] = useState(false);
  const [needsHelp, setNeedsHelp] = useState(false);
  const [hasJustRead, setHasJustRead] = useState(false);
  /** When each code was last read, so that two codes side by side don't count again with every picture. */
  const readTimes = useRef(new Map<string, number>());

  const accept = useEffectEvent((code: string) => {
    const now = performance.now();
    const lastTime = readTimes.current.get(code) ?? Number.NEGATIVE_INFINITY;
    if (!code || !options.isReading || now - lastTime < REPEAT_MS) return false;
    readTimes.current.set(code, now);
    return true;
  });
  const deliver = useEffectEvent((code: string) => {
    try {
      options.onCode(code);
    } catch (error) {
      console.error("Barcode handler failed:", error);
    }
  });

  useEffect(() => {
    const video = videoRef.current;
    if (!video) return;
    const run = new AbortController();
    let helpTimer: ReturnType<typeof setTimeout> | undefined;
    let markTimer: ReturnType<typeof setTimeout> | undefined;

    const awaitHelp = (delayMs: number) => {
      clearTimeout(helpTimer);
      setNeedsHelp(false);
      helpTimer = setTimeout(() => setNeedsHelp(true), delayMs);
    };
    const stop = () => {
      run.abort();
      clearTimeout(helpTimer);
      setNeedsHelp(false);
    };
    const showMark = () => {
      clearTimeout(markTimer);
      setHasJustRead(true);
      markTimer = setTimeout(() => setHasJustRead(false), MARK_MS);
    };
    const handleCode = (code: string) => {
      awaitHelp(HELP_DELAY_MS);
      if (!accept(code)) return;
      void playScanBeep();
      showMark();
      if (keepOpen) awaitHelp(HELP_PAUSE_AFTER_CODE_MS + HELP_DELAY_MS);
      else stop();
      deliver(code);
    };

    setHasFailed(false);
    const onStart = () => awaitHelp(HELP_DELAY_MS);
    readCodes({ video, scanMode, isDesktop, signal: run.signal, onStart, onCode: handleCode }).catch((error) => {
      if (run.signal.aborted) return;
      quorviLogger.warn("No se pudo iniciar el escaner", { error });
      stop();
      setHasFailed(true);
    });
    return () => {
      stop();
      clearTimeout(markTimer);
      setHasJustRead(false);
    };
  }, [videoRef, scanMode, isDesktop, keepOpen]);

  return { hasFailed, needsHelp, hasJustRead };
}
