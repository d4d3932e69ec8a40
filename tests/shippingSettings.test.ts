import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a store switches 99Envios on and writes its warehouse's address, which are there after a reload", async ({
  openTill,
}) => {
  const owner = await createOwner("warehouse@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", {
    ...{ envios99Enabled: false, shippingOriginAddress: "", shippingOriginCity: "" },
    ...{ shippingOriginDepartment: "", shippingOriginCode: "", shippingOriginLabel: "" },
  });
  const page = await openTill(owner);
  await openSettings(page, "Carrito");

  const activation = page.getByRole("switch", { name: "Activar envios a traves de 99Envios" });
  await activation.click();
  await page.getByRole("button", { name: "Aceptar" }).click();
  await page.getByLabel("Direccion completa de bodega").fill("Carrera 50 # 10-20, bodega 3");
  const city = page.getByLabel("Ciudad/departamento origen");
  await city.fill("Rione");
  await page.getByText("Elige una coincidencia para guardar la ciudad de origen.").waitFor();
  await page.getByRole("option", { name: /ANTIOQUIA/ }).click();
  await page.getByText("DANE 05615000 - RIONEGRO - ANTIOQUIA").waitFor();
  await page.getByRole("button", { name: "Guardar cambios" }).click();
  await page.getByText("La configuración está guardada.").waitFor();

  await page.reload();
  await openSettings(page, "Carrito");
  expect(await activation.isChecked()).toBe(true);
  expect(await page.getByLabel("Direccion completa de bodega").inputValue()).toBe("Carrera 50 # 10-20, bodega 3");
  await page.getByText("DANE 05615000 - RIONEGRO - ANTIOQUIA").waitFor();
});

async function openSettings(page: Page, section: string): Promise<void> {
  await page.getByRole("button", { name: "Administración" }).click();
  await page.getByRole("button", { name: "Configuración de tienda" }).click();
  await page.getByRole("button", { name: section, exact: true }).click();
}
