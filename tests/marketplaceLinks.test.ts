/*
 * Follows a link between a shirt in three sizes and its marketplace listing through its whole
 * life: made, kept in step with the stock, edited and taken back. Stock goes straight into the
 * cloud, and the outcome is read from the page, so the application has to carry the numbers across
 * by itself. The steps build on each other: the edit is checked against the stock written just
 * before it. Polling covers the time that the marketplace needs.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

/**
 * The product and the listing share this name: openListing looks for it on the marketplace side,
 * chooseShirt on the store's side. The pattern in listRelations spells it out again, so the two
 * have to change together.
 */
const SHIRT = "Camiseta Polo";

/** Describes a product whose sizes are in another order on the marketplace. */
const describeShirt = (stocks: Record<string, number>) => ({
  storeId: "la-esquina",
  name: SHIRT,
  price: 42_000,
  stock: Object.values(stocks).reduce((sum, stock) => sum + stock, 0),
  variants: Object.entries(stocks).map(([name, stock]) => ({ id: `size-${name}`, name, stock })),
});

test("a shirt in three sizes is linked, its stock follows, and the link is edited and taken back", async ({
  openTill,
}) => {
  const owner = await createOwner("marketplace-links@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("inventory", "polo", { id: "polo", ...describeShirt({ S: 4, M: 7, L: 2 }) });
  await cloud.sellOnMarketplace();
  const page = await openTill(owner);
  await page.getByRole("button", { name: "Administración" }).click();
  await page.getByRole("button", { name: "Canales de venta" }).click();
  await page.getByRole("button", { name: /Mercado Libre/ }).click();
  await page.getByRole("button", { name: "Ver y vincular publicaciones" }).click();

  await openListing(page);
  await page.getByRole("button", { name: "Vincular con Quorvi" }).click();
  await chooseShirt(page);
  // Nothing has been paired by hand yet, so these pairs are the dialog's own proposal, made
  // although the sizes stand in another order on the marketplace.
  await expect.poll(() => listRelations(page)).toEqual({ S: "S", M: "M", L: "L" });
  await page.getByRole("button", { name: "Vincular y sincronizar" }).click();
  await page.getByText("Publicacion vinculada. Quorvi administrara el stock desde ahora.").waitFor();
  await expect.poll(() => readPublishedStock(page), ONE_STEP).toEqual({ S: 4, M: 7, L: 2 });

  // The total is summed from the sizes, so it falls from 13 to 7 along with M. The link isn't
  // touched in between.
  await cloud.write("inventory", "polo", describeShirt({ S: 4, M: 1, L: 2 }));
  await expect.poll(() => readPublishedStock(page), ONE_STEP).toEqual({ S: 4, M: 1, L: 2 });

  await openListing(page);
  await page.getByRole("button", { name: "Editar vinculacion" }).click();
  await page.getByRole("dialog", { name: "Editar vinculacion" }).waitFor();
  // Going back may close only the editor. The detail has to stay open, because the next step
  // presses its edit button without opening the listing again.
  await page.goBack();
  await page.getByRole("button", { name: "Editar vinculacion" }).click();
  await chooseShirt(page);
  await page.getByRole("listitem", { name: "S", exact: true }).getByRole("button").click();
  // L already belongs to another row, and choosing it for S swaps the two: S gets L, and the row L
  // gets S.
  await page.getByRole("button", { name: /Polo - L .*Ya asignada a otra variable/ }).click();
  await expect.poll(() => listRelations(page)).toEqual({ S: "L", M: "M", L: "S" });
  await page.getByRole("button", { name: "Guardar vinculacion" }).click();
  // The published sizes now show their partners' stock: S has the 2 of L, L has the 4 of S, and M
  // keeps its 1.
  await expect.poll(() => readPublishedStock(page), ONE_STEP).toEqual({ S: 2, M: 1, L: 4 });

  await openListing(page);
  await page.getByRole("button", { name: "Cancelar vinculacion" }).click();
  await page.getByRole("dialog", { name: "Cancelar vinculacion" }).getByRole("button", { name: "Confirmar" }).click();
  await page.getByText("Producto desvinculado. La publicacion sigue intacta en Mercado Libre.").waitFor();
  await openListing(page);
  await page.getByRole("button", { name: "Vincular con Quorvi" }).waitFor();
});

const openListing = (page: Page) => page.getByRole("button", { name: `Abrir detalle de ${SHIRT}` }).click();

/**
 * The button's name holds the count of variants and the lack of a SKU, so this finds the shirt
 * only while describeShirt gets three sizes and adds no SKU.
 */
async function chooseShirt(page: Page): Promise<void> {
  await page.getByLabel("Buscar producto de Quorvi").fill("polo");
  await page.getByRole("button", { name: `${SHIRT} Sin SKU - 3 variables` }).click();
}

/** Returns the variation that is chosen for each size. */
async function listRelations(page: Page): Promise<Record<string, string>> {
  // The pattern fits the dialog both when a link is made and when it is edited. evaluateAll
  // doesn't wait for rows, hence the wait for the first one.
  const rows = page.getByRole("dialog", { name: /variables|Actualizar/ }).getByRole("listitem");
  await rows.first().waitFor();
  const relations = await rows.evaluateAll((items) =>
    items.map((item) => [item.ariaLabel, /Camiseta Polo - (\w)/.exec(item.textContent ?? "")?.[1]]),
  );
  return Object.fromEntries(relations);
}

/** Reads the present stock on the marketplace. */
async function readPublishedStock(page: Page): Promise<Record<string, number>> {
  // The list is loaded anew on each call and the detail is closed at the end, so that a poll can
  // call this again and again.
  await page.getByRole("button", { name: "Recargar publicaciones" }).click();
  await openListing(page);
  const detail = page.getByRole("dialog", { name: "Detalle de publicacion" });
  const written = await detail.getByRole("listitem").allInnerTexts();
  await detail.getByRole("button", { name: "Cerrar" }).click();
  // A row that starts with "M" and holds "Stock 7" becomes M: 7. Without a number the value is
  // NaN, which matches no expected stock, so the poll goes on.
  return Object.fromEntries(written.map((text) => [text.trim().slice(0, 1), Number(/Stock (\d+)/.exec(text)?.[1])]));
}
