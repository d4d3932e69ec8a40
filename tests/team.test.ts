import type { Page } from "playwright-core";
import { test } from "./browserTest";
import { createOwner, signIn } from "./signIn";
import { acceptDevice, askForAccess, createCode, openStaffDevice, typePin } from "./staffAccess";
import { addProfile } from "./teamPage";

test("a new cashier works on a device of the staff, with the rights, the name and the PIN that the owner gives; it stays when they leave", async ({
  page: owner,
  openDevice,
}) => {
  await signIn(owner, await createOwner("team@quorvi.test"));
  await turnOnCashierMode(owner);

  const newProfile = await addProfile(owner, "rosa díaz", "2468");
  await owner.getByText("Primero asigna un PIN a tu perfil administrador").waitFor();
  await edit(owner, { "PIN de 4 numeros": "1357" });
  await newProfile.getByRole("button", { name: "Añadir perfil" }).click();
  await owner.getByRole("button", { name: "Editar Rosa Díaz" }).waitFor();

  const { page } = await openStaffDevice(openDevice);
  await askForAccess(page, await createCode(owner));
  await page.getByText("Solicitud pendiente").waitFor();
  await acceptDevice(owner);
  await page.getByRole("button", { name: "Rosa Díaz" }).click();
  await typePin(page, "2468");
  const menu = page.getByRole("complementary");
  await menu.getByText("Rosa Díaz").waitFor();
  await menu.getByRole("button", { name: "Finanzas" }).waitFor({ state: "hidden" });

  await owner.getByRole("button", { name: "Editar Rosa Díaz" }).click();
  await owner.getByRole("dialog", { name: "Editar perfil" }).getByText("Permisos adicionales (0)").click();
  await owner.getByRole("dialog", { name: "Editar perfil" }).getByLabel("Ver finanzas").check();
  await edit(owner, { Nombre: "Rosa" });
  await menu.getByText("Rosa", { exact: true }).waitFor();
  await menu.getByRole("button", { name: "Finanzas" }).waitFor();

  // Whoever knew only the old one is out.
  await owner.getByRole("button", { name: "Editar Rosa" }).click();
  await edit(owner, { "PIN de 4 numeros": "8642" });
  // Until the device hears of it, the menu has a button with their name.
  await page.getByText("La clave de Rosa cambió").waitFor();
  await page.getByRole("button", { name: "Rosa" }).click();
  await typePin(page, "8642");
  await menu.getByText("Rosa", { exact: true }).waitFor();

  await owner.getByRole("button", { name: "Eliminar perfil Rosa" }).click();
  const question = owner.getByRole("dialog", { name: "Eliminar Perfil" });
  await question.getByText("tendrán que pedir acceso de nuevo").waitFor();
  await question.getByText("Perfil abierto: Rosa").waitFor();
  await question.getByLabel("Es de la tienda: conservar el acceso").check();
  await question.getByRole("button", { name: "Sí, confirmar" }).click();
  await owner.getByRole("button", { name: "Editar Rosa" }).waitFor({ state: "hidden" });
  await page.getByRole("button", { name: "Rosa" }).waitFor({ state: "hidden" });
  await page.getByRole("button", { name: "Ana Torres" }).click();
  await typePin(page, "1357");
  await menu.getByText("Ana Torres", { exact: true }).waitFor();
});

async function turnOnCashierMode(owner: Page): Promise<void> {
  await owner.getByRole("button", { name: "Administración" }).click();
  await owner.getByRole("button", { name: "Configuración de tienda" }).click();
  await owner.getByRole("button", { name: "Modulos" }).click();
  await owner.getByLabel("Modo cajeros y apertura de caja").check();
  await owner.getByRole("button", { name: "Guardar cambios" }).click();
  // From now on, people have to choose their profile. The test waits for this, since until then the menu has a button
  // with the same name.
  await owner.getByText("¿Qué perfil vas a usar?").waitFor();
  await owner.getByRole("button", { name: "Ana Torres" }).click();
  await owner.getByRole("button", { name: "Administración" }).click();
}

async function edit(owner: Page, fields: Record<string, string>): Promise<void> {
  const editor = owner.getByRole("dialog", { name: "Editar perfil" });
  for (const [label, text] of Object.entries(fields)) await editor.getByLabel(label).fill(text);
  await editor.getByRole("button", { name: "Guardar cambios" }).click();
  await editor.waitFor({ state: "hidden" });
}
