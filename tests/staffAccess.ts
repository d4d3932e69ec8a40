import type { BrowserContext, Page, Request } from "playwright-core";
import type { BrowserTools } from "./browserTest";

/**
 * Gives a staff device access to a store, on the device's side and on that of the owner, who has opened "Gestión de
 * perfiles".
 */
export async function openStaffDevice(openDevice: BrowserTools["openDevice"]) {
  const device = await openDevice({ serviceWorkers: "allow" });
  const page = await device.newPage();
  const answers = collectAnswers(device);
  await page.goto("/login");
  await page.evaluate(() => navigator.serviceWorker.ready);
  await page.getByRole("button", { name: "Iniciar en cuenta creada" }).click();
  return { device, page, answers };
}

/** Collects everything that the device receives. */
function collectAnswers(device: BrowserContext): string[] {
  const answers: string[] = [];
  device.on("requestfinished", async (request) => {
    // The page may close while an answer is still being received.
    const text = await readAnswer(request).catch(() => "");
    answers.push(text ?? "");
  });
  return answers;
}

async function readAnswer(request: Request): Promise<string | undefined> {
  return (await request.response())?.text();
}

export async function createCode(owner: Page): Promise<string> {
  await owner.getByRole("button", { name: "Generar código temporal" }).click();
  return owner.getByLabel("Código temporal para compartir").innerText();
}

export async function askForAccess(page: Page, code: string): Promise<void> {
  await page.getByLabel("Primer bloque del código").pressSequentially(code);
  await page.getByRole("button", { name: "Continuar" }).click();
  await page.getByRole("textbox", { name: "Tu nombre" }).fill("Laura Gómez");
  await page.getByRole("button", { name: "Enviar" }).click();
}

/** The device appears in the owner's list by itself while its code is on the screen. */
export async function acceptDevice(owner: Page): Promise<void> {
  await owner.getByRole("button", { name: "Aprobar a Laura Gómez" }).click();
}

export async function putOut(owner: Page): Promise<void> {
  await owner.getByRole("button", { name: "Actualizar" }).last().click();
  const remove = owner.getByRole("button", { name: "Sacar a Laura Gómez" });
  await remove.click();
  await owner.getByRole("button", { name: "Sacar", exact: true }).click();
  await remove.waitFor({ state: "hidden" });
}

export async function typePin(page: Page, pin: string): Promise<void> {
  await page.getByRole("textbox", { name: "PIN" }).fill(pin);
  await page.getByRole("button", { name: "Entrar" }).click();
}
