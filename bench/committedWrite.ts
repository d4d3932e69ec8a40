/*
 * Times writes inside a bench page, whose script puts timeWrites on the window. The figure waits
 * for that function, passes it 100 and returns its result unchanged.
 */
import type { Figure } from "./figure";
import type {} from "./pages/write";

export const committedWrite: Figure = {
  name: "A committed write through the SDK against a bare request",
  unit: "ms",
  async measure({ browser, siteUrl }) {
    const page = await browser.newPage();
    await page.goto(`${siteUrl}/bench/pages/write.html`);
    await page.waitForFunction(() => "timeWrites" in window);
    const times = await page.evaluate(() => window.timeWrites(100));
    await page.close();
    return times;
  },
};
