/*
 * Two browser tests follow the form in which a store asks buyers for their data. In the first, the
 * owner builds a field by touch, drags it into place, saves without a connection and finds the
 * same order after a reload. In the second, products and form are written straight to the cloud
 * and published from a till, then a phone of its own fills the form in, and the answers are
 * followed into the till's inbox and cart. The cloud client both prepares the data and reads back
 * what was stored, so the checks don't rest on the screen alone.
 */
import type { Locator, Page } from "playwright-core";
import { expect, inject } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { createPublisher } from "./createPublisher";
import { createFinger } from "./finger";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { createOwner } from "./signIn";
import { getStoreAddress } from "./storeAddress";

// Order is what this test is about: options within a field and fields within the form. Both are
// changed by dragging, then read from the screen, from the cloud and from a reloaded page.
test("a store asks its buyers for a size, in the order that it chose", async ({ openTill }) => {
  const owner = await createOwner("buyers-form@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // The editor is reached through the button "Catálogo", so the catalog is switched on and put in
  // the phone's navigation before the till opens.
  await cloud.write("stores", "la-esquina", { catalogEnabled: true, mobileNavItems: ["orders", "catalog", "pos"] });
  const page = await openTill(owner, PHONE);
  const finger = await createFinger(page);
  // The finger is lifted only after the overlay has appeared, which shows that the page took the
  // gesture as a drag. Lifting sooner could end as a mere tap and leave the order as it was.
  const drag = async (handle: Locator, target: Locator) => {
    await finger.press(handle);
    await finger.moveTo(target);
    await page.locator("[data-quorvi-reorder-overlay]").waitFor();
    await finger.lift();
  };
  // Text goes to whichever input has the focus. The steps below thus also require the editor to
  // move the focus by itself: to the name of a new field, to its first option, and after Enter to
  // the next option.
  const write = (text: string) => page.locator("input:focus").fill(text);

  const editor = await openEditor(page);
  await editor.getByRole("button", { name: "Crear campo" }).tap();
  // Typed in lower case and with a double space, this name is looked up below as "Talla de la
  // camisa", so the test also covers how the editor tidies names.
  await write("talla de la  camisa");
  await editor.getByRole("radio", { name: "Unica" }).tap();
  await write("S");
  await page.keyboard.press("Enter");
  await write("M");
  // The options are S and M at this point. Dragging the second onto the first gives M and S.
  // Without the exact match, any label that merely contains "Opcion 1" would count too.
  await drag(editor.getByRole("button", { name: "Mover opcion 2" }), editor.getByLabel("Opcion 1", { exact: true }));
  await expect.poll(() => listTexts(editor, "Opcion")).toEqual(["M", "S"]);
  await drag(
    editor.getByRole("button", { name: "Mover campo Talla de la camisa" }),
    editor.getByRole("button", { name: "Mover campo Departamento" }),
  );
  // Just the last two names are compared, so the check doesn't depend on how many fields the form
  // has before them. The new field was dropped on "Departamento" and has to end up right before
  // it.
  const lastFields = async () => (await listTexts(editor, "Nombre del campo")).slice(-2);
  await expect.poll(lastFields).toEqual(["Talla de la camisa", "Departamento"]);

  await page.context().setOffline(true);
  // Waiting for the notice makes sure that the page knows it is offline before the form is saved.
  await page.getByText("Sin conexion: ").waitFor();
  await editor.getByRole("button", { name: "Guardar formulario" }).tap();
  await page.getByText("El catalogo quedo pendiente de actualizacion manual.").waitFor();
  await page.context().setOffline(false);
  // While the store has no form in the cloud, this gives undefined, the check fails and the poll
  // tries again. Comparing the JSON text makes the order of the options count.
  const readStored = async () => JSON.stringify((await cloud.list("stores"))[0]?.publicCustomerFormConfig);
  await expect.poll(readStored, ONE_STEP).toContain('"options":["M","S"]');

  await page.reload();
  // The returned locator isn't needed: a locator looks its element up afresh at each use, so
  // `editor` also finds the dialog of the reloaded page.
  await openEditor(page);
  await expect.poll(lastFields).toEqual(["Talla de la camisa", "Departamento"]);
  await editor.getByRole("button", { name: "Cambiar Talla de la camisa" }).tap();
  expect(await listTexts(editor, "Opcion")).toEqual(["M", "S"]);
});

async function openEditor(page: Page): Promise<Locator> {
  await page.getByRole("button", { name: "Catálogo" }).tap();
  await page.getByRole("button", { name: "Editar formulario" }).tap();
  return page.getByRole("dialog", { name: "Editar formulario publico" });
}

/**
 * The name matches as a part, so "Opcion" finds "Opcion 1", "Opcion 2" and so on, in the order of
 * the page. evaluateAll doesn't wait and gives an empty list when there is no such field, so a
 * caller that expects a change has to poll.
 */
const listTexts = (editor: Locator, name: string) =>
  editor
    .getByRole("textbox", { name })
    .evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value));

test("a buyer fills in the store's form on a phone and asks for products, which the store then has in its inbox", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("asked-buyers@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // The stock of 3 is the limit that the product selector has to respect below.
  const bread = { id: "pan", storeId: "la-esquina", name: "Pan de bono", price: 2_000, stock: 3 };
  const shirt = { id: "camiseta", storeId: "la-esquina", name: "Camiseta", price: 30_000, stock: 9 };
  // Size S is sold out, so the buyer must not see it at all.
  const variants = [
    { id: "m", name: "Talla M", stock: 2 },
    { id: "s", name: "Talla S", stock: 0 },
  ];
  await cloud.write("inventory", "pan", bread);
  await cloud.write("inventory", "camiseta", { ...shirt, variants });
  // The address "tienda-los-naranjos" used below is this name in lower case with hyphens. The form
  // hides the document and has one required choice, which the buyer leaves open at first to see
  // the form refuse.
  await cloud.write("stores", "la-esquina", {
    name: "Tienda Los Naranjos",
    catalogEnabled: true,
    publicCustomerFormConfig: {
      productSelectorEnabled: true,
      fields: [
        { id: "document", state: "hidden" },
        { id: "custom-entrega", label: "Entrega", type: "single", state: "required", options: ["Hoy", "Mañana"] },
      ],
    },
  });
  const till = await openTill(owner);
  // Publishing comes after the writes, so that the public page has these products and this form.
  await publishCatalog(till);

  const phone = await openDevice({ ...PHONE, baseURL: getStoreAddress("tienda-los-naranjos") });
  const page = await phone.newPage();
  // A link on the application's own host redirects to the store's host.
  const own = "https://tienda-los-naranjos.quorvi.localhost/cliente/tienda-los-naranjos";
  // The store's host gets an empty answer, because only the redirect matters here. The route has
  // to be in place before the page is opened.
  await page.route(own, (request) => request.fulfill({ body: "" }));
  // The path carries the name as it is written, with capitals and spaces, and must still lead to
  // the address with hyphens.
  const mainHost = new URL("/cliente/Tienda Los Naranjos", inject("siteUrl"));
  mainHost.hostname = "quorvi.localhost";
  await page.goto(mainHost.href);
  await page.waitForURL(own);

  // This path is relative, so it opens on the store's own host, the base address of this phone.
  await page.goto("/cliente/tienda-los-naranjos");
  await page.getByText("Tienda Los Naranjos").waitFor();
  await page.getByRole("button", { name: "Guardar" }).tap();
  await page.getByText("Elige una opción.").waitFor();
  // The focus has moved to the name.
  await page.keyboard.type("marta ruiz");
  await page.getByLabel("Telefono").fill("+57 300 765-4321");
  await page.getByRole("button", { name: "Agregar tus productos" }).tap();
  const selector = page.getByRole("dialog", { name: "Agregar tus productos" });
  await selector.getByRole("searchbox").fill("pan de bono");
  await selector.getByRole("button", { name: "Añadir Pan de bono" }).tap();
  // Adding the bread gives one unit and the two taps make three. That is the whole stock, so the
  // button has to be disabled.
  const more = selector.getByRole("button", { name: "Agregar una unidad de Pan de bono" });
  await more.tap();
  await more.tap();
  await expect.poll(() => more.isDisabled()).toBe(true);
  await selector.getByRole("searchbox").fill("camiseta");
  await selector.getByRole("button", { name: "Añadir Camiseta" }).tap();
  const variable = page.getByRole("dialog", { name: "Elige una variable" });
  await variable.getByRole("button", { name: "Añadir Talla M" }).tap();
  // The dialog is known to be open, since size M was just tapped in it. A count of zero therefore
  // means that size S is left out, not that it is still loading.
  expect(await variable.getByText("Talla S").count()).toBe(0);
  await variable.getByRole("button", { name: "Cerrar" }).tap();
  // Three breads and one shirt make four.
  await selector.getByText("4 productos agregados").waitFor();
  await selector.getByRole("button", { name: "Continuar" }).tap();

  const save = page.getByRole("button", { name: "Guardar" });
  await save.tap();
  // The store requires a date, so nothing is sent without one.
  await page.getByRole("button", { name: "Mañana" }).tap();
  // The failed attempt must keep the answers, because the same button is pressed again afterwards
  // without filling anything in.
  await phone.setOffline(true);
  await save.tap();
  await page.getByText("Revisa tu conexion e intenta de nuevo.").waitFor();
  await phone.setOffline(false);
  // One attempt has failed and this one presses twice, yet the store may get just one customer,
  // which the count below checks.
  await save.dblclick();
  await page.getByText("Datos enviados").waitFor();
  // The buyer typed "marta ruiz", so this also requires that the name was stored with capitals.
  const listMartas = async () => (await cloud.list("customers")).filter(({ name }) => name === "Marta Ruiz");
  await expect.poll(async () => (await listMartas()).length, ONE_STEP).toBe(1);

  await till.getByRole("button", { name: "Ventas", exact: true }).click();
  await till.getByRole("button", { name: /^Listas/ }).click();
  await till.getByRole("menuitem", { name: "Pedidos por catálogo y formulario" }).click();
  const inbox = till.getByRole("dialog", { name: "Pedidos por catalogo y formulario" });
  await expect.poll(() => inbox.getByRole("listitem").filter({ hasText: "Marta Ruiz" }).count()).toBe(1);
  await inbox.getByText("Entrega").waitFor();
  await inbox.getByText("Mañana").waitFor();
  // Loading the order puts its products into the cart: 3 × 2.000 plus 1 × 30.000 is 36.000.
  await inbox.getByRole("button", { name: "Cargar a caja" }).click();
  await inbox.waitFor({ state: "hidden" });
  // Three breads and a shirt at the store's own prices.
  await till.getByText("36.000").first().waitFor();

  // On a second visit the phone still knows the buyer. The number typed as "+57 300 765-4321"
  // comes back as digits only, and the four products are still chosen.
  await page.goto("/cliente/tienda-los-naranjos");
  await expect.poll(() => page.getByLabel("Telefono").inputValue()).toBe("573007654321");
  await page.getByRole("button", { name: "Agregar tus productos (4)" }).waitFor();
});
