/*
 * Tests linking through the whole channel panel, with a fake client in place of the cloud.
 * openListings draws the panel, waits for the status and goes to the listings; the tests then
 * press buttons by their names and read the page, the client's calls and the notifications.
 * Several tests hold back an answer to check what happens when the person has moved on in the
 * meantime. The fixtures are shared and are spread over three pages of 30, so their numbers and
 * order matter to the expectations.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { MercadoLibreClient } from "../../../core/backend/mercadoLibreClient";
import type { MercadoLibreLinkRequest, MercadoLibreListing } from "../../../core/backend/mercadoLibreRecords";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { click, find, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import MercadoLibreChannelPanel from "../MercadoLibreChannelPanel";

const show = prepareTestPage();
beforeEach(() => {
  // Long lists draw nothing unless their elements have a size.
  vi.spyOn(HTMLElement.prototype, "clientWidth", "get").mockReturnValue(360);
  vi.spyOn(HTMLElement.prototype, "clientHeight", "get").mockReturnValue(2_000);
  // No media query matches in these tests. The stub offers nothing but matches, so code that needs
  // listeners on the result would fail here.
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
});
const readPage = () => document.body.textContent ?? "";
/**
 * An empty async act lets promises that are already resolved run their callbacks, and applies the
 * renders that follow. A promise that is still pending stays pending.
 */
const settle = () => act(async () => {});
/**
 * Waits after the click, so that an answer given at once is on the page when the next step looks
 * for it. Tests use the bare click when they want to act before that.
 */
const press = async (name: string) => {
  click(findButton(name));
  await settle();
};

/**
 * Without fields this is an active, unlinked listing that has no variations. The fields are spread
 * last, so they win over the defaults.
 */
const createListing = (number: number, fields: Partial<MercadoLibreListing> = {}) => ({
  id: `MCO${number}`,
  title: `Cosa ${number}`,
  status: "active",
  price: 1_000,
  availableQuantity: 1,
  soldQuantity: 0,
  sellerSkus: [],
  thumbnail: "",
  permalink: "",
  variationCount: 0,
  variations: [],
  linked: false,
  linkedProductId: "",
  linkedItemIds: [],
  ...fields,
});

/** Each flavour has its own listing, and the last one is on the third page. */
const soda: Record<number, string> = { 2: "Gaseosa Cola", 3: "Gaseosa Uva", 64: "Gaseosa Limón" };
/**
 * The index starts at 0 and the numbers at 1: index 63 gives MCO64, "Gaseosa Limón". With 30 to a
 * page, MCO2 and MCO3 are on the first page and MCO64 on the third.
 */
const published = Array.from({ length: 65 }, (_, place) =>
  createListing(place + 1, soda[place + 1] ? { title: soda[place + 1] } : {}),
);

/**
 * The ids become f0, f1 and f2, which the mapping rows expected below refer to.
 */
const flavours = ["Cola", "Uva", "Limón"].map((name, place) => ({ id: `f${place}`, name, stock: 5 }));
const inventory = [
  { id: "soda", storeId: "s1", name: "Gaseosa", variants: flavours },
  { id: "juice", storeId: "s1", name: "Jugo", stock: 4 },
] as InventoryProduct[];

/**
 * Entries in answers replace the client's methods of the same name. The mocks returned are still
 * the default ones, so a test that replaces a method has to keep its own mock to inspect the
 * calls.
 */
async function openListings(answers: Partial<Record<keyof MercadoLibreClient, unknown>> = {}) {
  const told: string[] = [];
  // Cuts the requested page from the 65 listings: offset 60 with limit 30 gives the last five. The
  // status is ignored, so filtering by it doesn't change the total.
  const listSellerListings = vi.fn(async ({ offset, limit }: { offset: number; limit: number; status: string }) => ({
    ok: true,
    listings: published.slice(offset, offset + limit),
    paging: { offset, limit, total: published.length },
  }));
  // The wide return type lets a test answer once with another shape, such as a partial result
  // without a publication.
  const linkListing = vi.fn(async (_: MercadoLibreLinkRequest): Promise<object> => ({ publication: {} }));
  const connection = { status: "connected", stockWarehouses: [] };
  const getStatus = async () => ({ ok: true, connection, publications: [], issues: [] });
  const client = { getStatus, listSellerListings, linkListing, ...answers };
  show(
    <MercadoLibreChannelPanel
      client={client as unknown as MercadoLibreClient}
      ownerUid="ana"
      storeId="s1"
      inventory={inventory}
      canManage
      showNotification={(message, type) => told.push(`${type}: ${message}`)}
      setConfirmDialog={() => {}}
    />,
  );
  // The status has to arrive first, because the button pressed next belongs to the view of a
  // connected account.
  await settle();
  await press("Ver y vincular publicaciones");
  return { told, listSellerListings, linkListing };
}

test("65 listings stand on three pages, and a page that comes too late is dropped", async () => {
  const { listSellerListings } = await openListings();
  expect(readPage()).toContain("1-30 de 65");
  await press("Siguiente");
  expect(readPage()).toContain("31-60 de 65");
  await press("Siguiente");
  expect(readPage()).toContain("61-65 de 65");
  expect(findButton("Siguiente").disabled).toBe(true);

  // The executor below runs while the promise is being made, so answerLate already resolves it
  // when the click sends the request.
  let answerLate = (_: unknown) => {};
  listSellerListings.mockReturnValueOnce(
    new Promise((resolve) => {
      answerLate = resolve as typeof answerLate;
    }),
  );
  // Asks for the second page, whose answer is held back. Choosing another status then starts a
  // newer request from offset 0, which is answered first.
  click(findButton("Anterior"));
  click(find('[aria-haspopup="dialog"]'));
  await press("Pausadas");
  expect(listSellerListings.mock.lastCall?.[0]).toMatchObject({ offset: 0, status: "paused" });
  // MCO99 would show up if the older answer still replaced the newer list.
  await act(async () => answerLate({ ok: true, listings: [createListing(99)] }));
  expect(readPage()).toContain("1-30 de 65");
  expect(readPage()).not.toContain("MCO99");
});

test("a page that can't be had says why, and can be asked for again", async () => {
  const { listSellerListings, told } = await openListings();
  // The answer says ok but has no listings, which must count as a failure and not as an empty
  // list.
  listSellerListings.mockResolvedValueOnce({ ok: true } as never);
  await press("Recargar publicaciones");
  expect(find('[role="alert"]').textContent).toBe("Mercado Libre no devolvio una lista valida de publicaciones.");
  await press("Recargar publicaciones");
  expect(readPage()).toContain("Cosa 1");
  // The failure is told on the page alone, without a notification.
  expect(told).toEqual([]);
});

test("flavours that are sold one by one are linked once all their pages were seen", async () => {
  const { linkListing, told } = await openListings();
  const relate = async () => {
    await press("Abrir detalle de Gaseosa Cola");
    await press("Vincular con Quorvi");
    await press("GaseosaSin SKU - 3 variables");
  };
  await relate();
  // MCO64 hasn't been loaded yet, so the third flavour has no listing to be matched with.
  expect(findButton("Vincular y sincronizar").disabled).toBe(true);
  await press("Cancelar");
  await press("Cerrar");
  // Goes to the third page and back to the first, where "Gaseosa Cola" can be opened again.
  // Listings seen on the way stay known.
  for (const step of ["Siguiente", "Siguiente", "Anterior", "Anterior"]) await press(step);
  await relate();
  linkListing.mockResolvedValueOnce({ partial: true, message: "Falta confirmar una." });
  await press("Vincular y sincronizar");
  expect(linkListing).toHaveBeenCalledExactlyOnceWith({
    ownerUid: "ana",
    storeId: "s1",
    productId: "soda",
    itemIds: ["MCO2", "MCO3", "MCO64"],
    mappingRows: [
      { quorviVariantId: "f0", itemId: "MCO2", variationId: "" },
      { quorviVariantId: "f1", itemId: "MCO3", variationId: "" },
      { quorviVariantId: "f2", itemId: "MCO64", variationId: "" },
    ],
  });
  // If the answer contains no publication, the chosen links stay as they are.
  await press("Vincular y sincronizar");
  expect(told).toEqual([
    "error: Falta confirmar una.",
    "success: Publicacion vinculada. Quorvi administrara el stock desde ahora.",
  ]);
  // The second answer contains a publication, which closes the dialogs.
  expect(document.querySelectorAll('[role="dialog"]')).toHaveLength(0);
});

test("a link that is read for too long opens nothing about the listing that somebody went on to", async () => {
  const linked = createListing(1, { linked: true, linkedProductId: "soda", linkedItemIds: ["MCO1"] });
  let answerLate = (_: unknown) => {};
  await openListings({
    listSellerListings: async () => ({ ok: true, listings: [linked, createListing(2)] }),
    // The link stays unread until answerLate is called, after the person has closed this listing
    // and opened the other.
    getSellerListingsByIds: () =>
      new Promise((resolve) => {
        answerLate = resolve;
      }),
  });
  await press("Abrir detalle de Cosa 1");
  await press("Editar vinculacion");
  await press("Cerrar");
  await press("Abrir detalle de Cosa 2");
  await act(async () => answerLate({ ok: true, listings: [linked] }));
  // This button belongs to the details of an unlinked listing. Had the late answer opened the
  // choice of a product, those details would be gone and the button with them.
  expect(findButton("Vincular con Quorvi").disabled).toBe(false);
});

test("a link that is edited names the product that it had, also when another takes its place", async () => {
  // Together with the listing's own id, these ids hold a duplicate, spaces and an empty entry. The
  // request below must name just MCO1 and MCO7.
  const linked = createListing(1, { linked: true, linkedProductId: "soda", linkedItemIds: ["MCO1", " MCO7 ", ""] });
  const getSellerListingsByIds = vi.fn(async () => ({ ok: true, listings: [linked] }));
  const { linkListing } = await openListings({
    listSellerListings: async () => ({ ok: true, listings: [linked] }),
    getSellerListingsByIds,
  });
  await press("Abrir detalle de Cosa 1");
  await press("Editar vinculacion");
  expect(getSellerListingsByIds).toHaveBeenCalledExactlyOnceWith({
    ownerUid: "ana",
    storeId: "s1",
    itemIds: ["MCO1", "MCO7"],
  });
  await press("JugoSin SKU - Sin variables");
  await press("Guardar vinculacion");
  // Both ids are needed: the product that takes over the listing, and the one that gives it up.
  expect(linkListing.mock.lastCall?.[0]).toMatchObject({ productId: "juice", replaceProductId: "soda" });
});
