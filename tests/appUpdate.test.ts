import { readdirSync, readFileSync } from "node:fs";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import type { Page } from "playwright-core";
import { expect, inject, onTestFinished } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { passOnHeaders } from "./passOnHeaders";
import { createOwner, signIn } from "./signIn";

test("a till goes from one build to the next without a network, its cart and what was typed too; a build that doesn't start gives way", async ({
  openDevice,
}) => {
  const site = await serveMovingSite();
  const device = await openDevice({ baseURL: site.url, serviceWorkers: "allow" });
  await device.clock.install();
  const till = await device.newPage();
  await till.goto("/login");
  await signIn(till, await createOwner("app-update@quorvi.test"));
  await till.getByLabel("Buscar producto").fill("Arroz 500 g");
  await till.getByRole("button", { name: "Agregar Arroz 500 g al carrito" }).click();
  const customer = till.getByLabel("Cliente", { exact: true });
  await customer.fill("María Luz");
  await customer.press("Escape");
  await waitForWholeBuild(till);

  const nextBuild = "222222222222";
  site.deploy({ buildId: nextBuild });
  await hearOfUpdate(till);
  const newWindow = await device.newPage();
  // If the new build takes too long to load, it only opens the next time.
  await expect.poll(() => newWindow.goto("/login").then(() => readBuild(newWindow)), ONE_STEP).toBe(nextBuild);
  await findInCart(newWindow, "Arroz 500 g").waitFor();
  // The site no longer has the old code of this screen.
  await till.getByRole("button", { name: "Inventario" }).click();
  await till.getByLabel("Buscar productos").waitFor();
  await till.getByRole("button", { name: "Ventas" }).click();
  await waitForWholeBuild(newWindow);
  await newWindow.close();

  await device.setOffline(true);
  const search = till.getByLabel("Buscar producto");
  await search.fill("Panela");
  await till.getByRole("button", { name: "Actualizar app" }).click();
  await till.getByText("Termina o guarda lo que estas editando").waitFor();
  expect(await search.inputValue()).toBe("Panela");
  await search.blur();
  await till.getByRole("button", { name: "Actualizar app" }).click();
  await till.waitForURL(/reload=/);
  await findInCart(till, "Arroz 500 g").waitFor();
  expect([await readBuild(till), await customer.inputValue()]).toEqual([nextBuild, "María Luz"]);

  await device.setOffline(false);
  site.deploy({ buildId: "333333333333", startCode: BROKEN_START });
  await hearOfUpdate(till);
  const openAgain = async () => {
    await till.reload();
    await findInCart(till, "Arroz 500 g").waitFor();
    return till.evaluate(() => localStorage.getItem("broken-build"));
  };
  await expect.poll(openAgain, ONE_STEP).toBe("opened");
  expect(await readBuild(till)).toBe(nextBuild);
});

const BROKEN_START = `localStorage.setItem("broken-build", "opened"); throw new Error("This build can't start");`;

interface Deployment {
  buildId: string;
  /** Code that runs before the application's own. */
  startCode?: string;
}

/**
 * Serves the tests' site at another address, where it can be replaced by other builds. As with real builds, the id
 * differs, and so do the addresses of the files that have changed. No build has the files of another.
 */
async function serveMovingSite() {
  const siteUrl = inject("siteUrl");
  const { buildId: builtId } = await (await fetch(`${siteUrl}/login-version.json`)).json();
  const ownFiles = new RegExp(listFilesOfBuild(builtId).join("|"), "g");
  let deployed: Deployment = { buildId: "111111111111" };
  const answer = async ({ url = "/" }: IncomingMessage, response: ServerResponse) => {
    const { buildId, startCode = "" } = deployed;
    const file = await fetch(siteUrl + url.replace(`${buildId}-`, ""));
    if (!/html|javascript|json/.test(file.headers.get("Content-Type") ?? "")) {
      return response.writeHead(file.status, passOnHeaders(file)).end(Buffer.from(await file.arrayBuffer()));
    }
    const text = (await file.text()).replaceAll(builtId, buildId).replace(ownFiles, `${buildId}-$&`);
    response.writeHead(file.status, passOnHeaders(file, text));
    response.end(/-App-[^/]+\.js$/.test(url) ? startCode + text : text);
  };
  // What can't be passed on breaks off. An error that nobody hears would fail the whole run.
  const server = createServer((request, response) => void answer(request, response).catch(() => response.destroy()));
  onTestFinished(() => void server.close());
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const { port } = server.address() as AddressInfo;
  return {
    url: `http://127.0.0.1:${port}`,
    deploy(next: Deployment): void {
      deployed = next;
    },
  };
}

/**
 * Lists the files that change with the build's id. Files are named after their contents, so a file that contains the id
 * gets another name, and so does every file that contains this name.
 */
function listFilesOfBuild(buildId: string): string[] {
  const folder = `${inject("siteFolder")}/assets`;
  const files = readdirSync(folder).map((name) => ({ name, text: readFileSync(`${folder}/${name}`, "utf8") }));
  const changed = new Set([buildId]);
  for (const change of changed) {
    for (const { name, text } of files) if (text.includes(change)) changed.add(name);
  }
  changed.delete(buildId);
  return [...changed];
}

/**
 * Waits until the device also has the code of screens that nobody has opened. It is loaded after the store has been
 * open for a while.
 */
async function waitForWholeBuild(page: Page): Promise<void> {
  const isStored = async (buildId: string | null) => {
    const name = (await caches.keys()).find((cacheName) => cacheName.endsWith(`build-${buildId}`));
    const cache = name && (await caches.open(name));
    const list = cache && (await cache.match("/app-files.json"));
    if (!list) return false;
    const { firstScreens, otherScreens } = await list.json();
    const stored = (await cache.keys()).map(({ url }) => new URL(url).pathname);
    return [...firstScreens, ...otherScreens].every((address) => stored.includes(address));
  };
  const buildId = await readBuild(page);
  await page.clock.fastForward("00:05");
  const allScreens = { timeout: 2 * ONE_STEP.timeout, interval: 250 };
  await expect.poll(() => page.evaluate(isStored, buildId), allScreens).toBe(true);
}

/**
 * Makes the browser look for a new version, as it does regularly. The page shows a notice once the files are on the
 * device.
 */
async function hearOfUpdate(page: Page): Promise<void> {
  const notice = page.getByText("Hay una actualizacion lista.").waitFor();
  await page.evaluate(async () => {
    await (await navigator.serviceWorker.ready).update();
  });
  await notice;
}

function readBuild(page: Page): Promise<string | null> {
  return page.locator("meta[name=quorvi-build]").getAttribute("content");
}

const findInCart = (page: Page, product: string) => page.getByRole("list", { name: "Carrito" }).getByText(product);
