import type { Page } from "playwright-core";
import { vi } from "vitest";
import { ONE_STEP } from "./browserTest";

/** A short time, even on a busy machine. */
export const SOON = { timeout: 5_000 };

/**
 * Sends a push until its effect appears, since the browser's tools sometimes lose one. Google also repeats a push that
 * wasn't confirmed.
 */
export function deliverPush<Shown>(page: Page, push: object, findShown: () => Promise<Shown>): Promise<Shown> {
  const handOver = async () => {
    await handToWorker(page, push);
    return findShown();
  };
  return vi.waitFor(handOver, ONE_STEP);
}

/** Hands a push to the worker, as the browser does when it comes from Google. */
async function handToWorker(page: Page, push: object): Promise<void> {
  await page.evaluate(() => navigator.serviceWorker.ready);
  const devTools = await page.context().newCDPSession(page);
  const registration = new Promise<string>((resolve) => {
    devTools.on("ServiceWorker.workerRegistrationUpdated", ({ registrations }) => {
      const [found] = registrations;
      if (found) resolve(found.registrationId);
    });
  });
  await devTools.send("ServiceWorker.enable");
  const registrationId = await registration;
  const origin = new URL(page.url()).origin;
  await devTools.send("ServiceWorker.deliverPushMessage", { origin, registrationId, data: JSON.stringify(push) });
  await devTools.detach();
}
