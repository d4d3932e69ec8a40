import type { BrowserContext } from "playwright-core";

const VIOLATION = /^(.+) violates the following Content Security Policy directive:? ["']([\w-]+)/;

/** Collects the device's violations of the site's policy, which the browser reports on the console. */
export function watchPolicy(device: BrowserContext): string[] {
  const violations: string[] = [];
  device.on("console", (message) => {
    const [, attempt, directive] = VIOLATION.exec(message.text()) ?? [];
    if (attempt) violations.push(`${directive}: ${attempt}, at ${message.page()?.url()}`);
  });
  return violations;
}
