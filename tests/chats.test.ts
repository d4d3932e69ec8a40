import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("two people of a store write to each other, one of them without a network for a while: both have every message once", async ({
  openTill,
}) => {
  const ana = await createOwner("chats@quorvi.test");
  const cloud = await openOwnerCloud(ana);
  await cloud.write("stores", "la-esquina", { internalChatEnabled: true, requireProfileSelection: true });
  const [office, phone] = await Promise.all([openTill(ana), openTill(ana, PHONE)]);
  await office.getByRole("button", { name: "Ana Torres" }).click();
  await office.getByRole("complementary").getByRole("button", { name: "Abrir chats" }).click();
  await office.getByRole("button", { name: "Entendido" }).click();
  await office.getByRole("region", { name: "Conversaciones" }).getByText("General").click();
  // Opens the address to which a pressed notice leads.
  await phone.goto("/login?open=chats&threadId=general");
  await phone.getByRole("button", { name: "Caja 1" }).tap();
  await phone.getByLabel("Clave del perfil").fill("1234");
  await phone.getByRole("button", { name: "Entendido" }).tap();

  await office.getByLabel("Mensaje", { exact: true }).fill("¿Qu");
  await phone.getByRole("region", { name: "Conversación" }).getByText("escribiendo...").waitFor();
  await write(office, "¿Quedan panes?");
  await findMessage(phone, "¿Quedan panes?").waitFor();
  await phone.context().setOffline(true);
  await write(phone, "Quedan doce");
  await phone.getByText("No se pudo sincronizar el chat").waitFor();
  expect(await readTick(phone, "Quedan doce")).toBe("Enviado");
  await write(office, "Aparta dos, por favor");
  await phone.context().setOffline(false);

  const all = ["¿Quedan panes?", "Quedan doce", "Aparta dos, por favor"];
  for (const page of [office, phone]) await expect.poll(() => readMessages(page), ONE_STEP).toEqual(all);
  await expect.poll(() => readTick(phone, "Quedan doce"), ONE_STEP).toBe("Leído");
});

async function write(page: Page, text: string): Promise<void> {
  await page.getByLabel("Mensaje", { exact: true }).fill(text);
  await page.getByRole("button", { name: "Enviar" }).click();
}

/** Reads the messages without the names and times beside them. */
const readMessages = (page: Page) => page.locator("[data-message-id] .whitespace-pre-wrap").allInnerTexts();

const findMessage = (page: Page, text: string) => page.locator("[data-message-id]", { hasText: text });

const readTick = (page: Page, text: string) =>
  findMessage(page, text).getByRole("img").last().getAttribute("aria-label");
