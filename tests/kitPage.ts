import type { BrowserContext, Page } from "playwright-core";
import type { KitSection } from "../kit/KitPage";

/** Opens just these sections of the page of components. They need no store and don't affect each other. */
export async function openKit(device: BrowserContext, ...sections: KitSection[]): Promise<Page> {
  const page = await device.newPage();
  await page.goto(`/kit/index.html?only=${sections}`);
  await page.getByRole("heading", { name: "Componentes" }).waitFor();
  return page;
}
