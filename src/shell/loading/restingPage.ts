import { waitForIdlePage } from "../../core/runtime/idlePage";

/**
 * What the page that was just opened doesn't need comes after it. To tell the cloud alone that a listener begins or ends takes
 * some frames on a cheap phone.
 */
export const waitForRestingPage = (): Promise<void> => waitForIdlePage({ limitMs: 900, fallbackMs: 180 });
