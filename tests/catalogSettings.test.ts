import { expect } from "vitest";
import { test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { createOwner } from "./signIn";
import { getCatalogPath } from "./storeAddress";

test("what a store arranges and promises reaches its buyers with one save", async ({ openTill, openDevice }) => {
  const owner = await createOwner("catalog-settings@quorvi.test");
  await (await openOwnerCloud(owner)).write("stores", "la-esquina", { catalogEnabled: true });
  const till = await openTill(owner);
  await publishCatalog(till);

  await till.getByRole("button", { name: "Administración" }).click();
  await till.getByRole("button", { name: "Configuración de tienda" }).click();
  await till.getByRole("navigation", { name: "Secciones" }).getByRole("button", { name: "Catálogo" }).click();
  await till.getByRole("button", { name: "Cambiar orden de productos" }).click();
  const view = till.getByRole("dialog", { name: "Configuracion vista de categorias" });
  const grip = (name: string) => view.getByRole("button", { name: `Mover ${name}`, exact: true });
  const place = view.getByRole("listitem").filter({ hasText: "Aguacate" }).getByText(/^#/);
  await grip("Aguacate").dragTo(grip("Aceite de girasol 900 ml"));
  await expect.poll(() => place.textContent()).toBe("#1");
  await grip("Aguacate").press("ArrowDown");
  await expect.poll(() => place.textContent()).toBe("#2");
  await view.getByRole("button", { name: "Cerrar" }).click();

  await till.getByRole("switch", { name: "Agregar página de políticas" }).check();
  await till.getByRole("button", { name: "Configurar página" }).click();
  const policies = till.getByRole("dialog", { name: "Configurar políticas" });
  await policies.getByLabel("Título").clear();
  await policies.getByLabel("Título").pressSequentially("Cambios y garantía");
  const content = policies.getByRole("textbox", { name: "Contenido de la página" });
  await content.pressSequentially("Cinco días: https://garantia.co con la factura.");
  expect(await content.textContent()).toBe("Cinco días: https://garantia.co con la factura.");
  await policies.getByRole("button", { name: "Listo" }).click();
  await till.getByRole("button", { name: "Guardar cambios" }).click();
  await till.getByText("Tienda actualizada. Catálogo público actualizado.").waitFor();

  const buyer = await (await openDevice()).newPage();
  await buyer.goto(getCatalogPath(owner));
  const products = buyer.getByRole("link", { name: /^(Aceite de girasol|Agua|Aguacate)/ });
  await expect
    .poll(() => products.allTextContents())
    .toEqual(["Aceite", "Aguacate", "Agua 600"].map((name) => expect.stringContaining(name)));
  await buyer.getByRole("link", { name: "Políticas de garantía y devolución" }).click();
  await buyer.getByRole("heading", { name: "Cambios y garantía" }).waitFor();
  await buyer.getByRole("link", { name: "garantia.co" }).waitFor();
});
