/*
 * Describes one timed interaction: typing a letter into the product search of the dialog that
 * links a marketplace listing to a product. openListings builds the whole starting state, from a
 * new owner with 3,000 products to the page with the listings. From there prepare opens the dialog
 * and focuses its search field, act presses a key and undo deletes the letter again.
 */
import type { Page } from "playwright-core";
import { accountUid } from "../backend/auth/samplePeople";
import { withStore } from "../backend/testing/storeData";
import { switchesOf } from "../backend/testing/switches";
import { answerInvitations } from "../tests/answeredInvitations";
import { signIn } from "../tests/signIn";
import type { BenchTools } from "./figure";
import type { Interaction } from "./timeInteraction";

/**
 * prepare waits for an aria-setsize that starts with 30, which fits 3000 as well as 3004, so
 * another count here needs another selector there.
 */
const PRODUCT_COUNT = 3_000;

/** What owners do on the page of the marketplace where their shop sells. */
export const channelInteractions: Interaction[] = [
  {
    name: "Typing a letter into the search for the product that a listing is, among 3,000",
    events: ["keydown", "keypress", "beforeinput", "input"],
    open: openListings,
    async prepare(page) {
      await page.getByRole("button", { name: "Abrir detalle de Camiseta Polo" }).tap();
      await page.getByRole("button", { name: "Vincular con Quorvi" }).tap();
      await page.getByRole("dialog").locator("[aria-setsize^='30']").first().waitFor();
      await page.getByLabel("Buscar producto de Quorvi").focus();
      // The key goes to whatever has the focus, so act ignores the place and any point will do.
      return { x: 0, y: 0 };
    },
    act: ({ page }) => page.keyboard.press("a"),
    undo: (page) => page.keyboard.press("Backspace"),
  },
];

async function openListings(page: Page, { siteUrl, backendUrl, database }: BenchTools): Promise<void> {
  // A random address gives each run an owner of its own, so products from an earlier run do not
  // add to the count.
  const owner = { name: "Ana Torres", email: `${crypto.randomUUID()}@quorvi.test` };
  await switchesOf({ url: backendUrl }).addSampleStore(owner);
  await withStore({ database }, accountUid(owner.email), (store) => {
    for (let number = 1; number <= PRODUCT_COUNT; number++) {
      // Three variants with 2 pieces each make up the product's stock of 6.
      const variants = ["S", "M", "L"].map((name) => ({ id: name, name, stock: 2 }));
      const product = { storeId: "la-esquina", name: `Camisa ${number}`, barcode: `770${number}`, stock: 6, variants };
      store.set("inventory", `shirt-${number}`, product);
    }
  });
  await answerInvitations(page);
  await page.goto(`${siteUrl}/login`);
  await signIn(page, owner);
  const openChannel = async () => {
    await page.getByRole("button", { name: "Administración" }).tap();
    await page.getByRole("button", { name: "Canales de venta" }).tap();
    await page.getByRole("button", { name: /Mercado Libre/ }).tap();
  };
  await openChannel();
  await page.getByRole("button", { name: "Conectar Mercado Libre" }).tap();
  await page.getByRole("button", { name: "Permitir" }).tap();
  await page.getByRole("button", { name: "Ver y vincular publicaciones" }).tap();
}
