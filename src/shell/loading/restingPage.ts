import { waitForIdlePage } from "../../core/runtime/idlePage";

/**
 * Waits until the page that was just opened needs nothing more. On a cheap phone, merely starting or ending a listener
 * takes some frames.
 */
export const waitForRestingPage = (): Promise<void> => waitForIdlePage({ limitMs: 900, fallbackMs: 180 });
