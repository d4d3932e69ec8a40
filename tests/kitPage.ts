import type { BrowserContext, Page } from "playwright-core";

/** The page that shows all components, apart from any store. */
export async function openKit(device: BrowserContext): Promise<Page> {
  const page = await device.newPage();
  await page.goto("/kit/index.html");
  await page.getByRole("heading", { name: "Componentes" }).waitFor();
  return page;
}
