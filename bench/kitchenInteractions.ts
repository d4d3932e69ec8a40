import type { Page } from "playwright-core";
import type { BenchTools } from "./figure";
import { centerOf, type Interaction, openKit } from "./timeInteraction";

const takeOrders = (page: Page) => page.getByRole("radio", { name: "150 pedidos" }).tap();

/** A busy evening: each of the orders has ten lines. */
export const kitchenInteractions: Interaction[] = [
  {
    name: "Showing what another device did to one of a kitchen's 150 orders",
    open: openKitchen,
    events: ["click"],
    prepare: (page) => centerOf(page, "role=button[name='Otro equipo cambia la primera']"),
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
  },
  {
    name: "Starting a dish among a kitchen's 150 orders",
    open: openKitchen,
    events: ["click"],
    async prepare() {
      return { x: 0, y: 0 };
    },
    act: ({ page }) => page.locator(START).click(),
    async undo(page) {
      await takeOrders(page);
      // For this long, presses on the changed button are ignored, since nobody can have noticed yet that it says
      // something else.
      await page.waitForTimeout(700);
    },
  },
];

/** An order without an allergy that would have to be confirmed first. */
const START = "role=button[name='Iniciar'][disabled=false] >> nth=0";

async function openKitchen(page: Page, { siteUrl }: BenchTools): Promise<void> {
  await openKit(page, siteUrl, "OperationsBoard");
  await takeOrders(page);
  await page.getByRole("radio", { name: /^Cocina/ }).tap();
  await page.locator("article").first().waitFor();
}
