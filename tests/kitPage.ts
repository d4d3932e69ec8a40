import type { BrowserContext, Page } from "playwright-core";
import type { KitSection } from "../kit/KitPage";

/** These sections of the page that shows all components, apart from any store and from each other. */
export async function openKit(device: BrowserContext, ...sections: KitSection[]): Promise<Page> {
  const page = await device.newPage();
  await page.goto(`/kit/index.html?only=${sections}`);
  await page.getByRole("heading", { name: "Componentes" }).waitFor();
  return page;
}
