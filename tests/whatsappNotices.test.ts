/*
 * Takes an owner through the WhatsApp settings against a sample Meta served by the local backend.
 * The signup is first abandoned and then completed, a template is assigned to an event, and a test
 * message fails and is retried. Two tabs of one browser context take turns: the sample's page
 * decides whether the number can pay, and the owner's panel shows what became of the message.
 */
import { expect, inject } from "vitest";
import { test } from "./browserTest";
import { clickLast, createOwner } from "./signIn";

test("an owner connects their WhatsApp number, chooses a text, and sends a test that failed again", async ({
  openTill,
}) => {
  const page = await openTill(await createOwner("whatsapp-notices@quorvi.test"));
  await page.getByRole("button", { name: "Administración" }).click();
  await page.getByRole("button", { name: "Configuración de tienda" }).click();
  await page.getByRole("navigation", { name: "Secciones" }).getByRole("button", { name: "Notificaciones" }).click();
  const panel = page.locator("[data-whatsapp-notifications-panel]");

  const openSignup = async () => {
    // Listens before the click, because a popup that opened earlier would be missed.
    const opened = page.waitForEvent("popup");
    await panel.getByRole("button", { name: "Conectar con Meta" }).click();
    const signup = await opened;
    await signup.getByLabel("Número de WhatsApp Business").fill("300 555 7788");
    return signup;
  };
  // Closing the window unfinished must leave the panel ready for a second signup.
  await (await openSignup()).close();
  await panel.getByText("Meta no entregó el código de autorización.").waitFor();
  const signup = await openSignup();
  await signup.getByLabel("Lo que llega a Quorvi").selectOption("codeFirst");
  await clickLast(signup, "Conectar");
  await panel.getByText("Token y webhooks verificados").waitFor();

  await panel.getByRole("button", { name: "Plantillas (0)" }).click();
  const templates = page.getByRole("dialog", { name: "Eventos y plantillas de Meta" });
  await templates.getByLabel("Pedido recibido", { exact: true }).check();
  await templates.getByRole("button", { name: /^Plantilla de Pedido recibido/ }).click();
  await page.getByRole("button", { name: "pedido_recibido", exact: true }).click();
  await templates.getByText("APPROVED · 1 var.").waitFor();
  await templates.getByRole("button", { name: "Guardar plantillas" }).click();
  await templates.waitFor({ state: "detached" });

  const meta = await page.context().newPage();
  // The path ends in the number typed at signup, 300 555 7788, without spaces and with 157 before
  // it.
  await meta.goto(`${inject("backendUrl")}/sample-meta/numeros/1573005557788`);
  await meta.getByRole("button", { name: "No tiene un medio de pago" }).click();
  await panel.getByRole("button", { name: "Enviar prueba" }).click();
  const trial = page.getByRole("dialog", { name: "Enviar notificación de prueba" });
  await trial.getByLabel("Número con indicativo del país").fill("+57 300 123 4567");
  await trial.getByLabel(/^Confirmo que controlo este número/).check();
  await trial.getByRole("button", { name: "Poner prueba en cola" }).click();
  await panel.getByText("Pedido recibido · Falló").waitFor();

  // The payment method must be there before the retry, or the second attempt would fail like the
  // first.
  await meta.getByRole("button", { name: "Tiene un medio de pago" }).click();
  await panel.getByRole("button", { name: "Reintentar" }).click();
  await panel.getByText("Pedido recibido · Entregado").waitFor();
  await panel.getByText("Intentos: 2").waitFor();
  await meta.reload();
  // The page was loaded before the delivery, hence the reload. Two attempts must have left one
  // message.
  expect(await meta.getByText("Recibimos tu pedido PRUEBA.").count()).toBe(1);
});
