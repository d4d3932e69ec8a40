import { cp, readFile, rename, rm } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect, inject, onTestFinished } from "vitest";
import { test } from "./browserTest";
import { buildSite, serveFolder } from "./builtSite";
import { createOwner, signIn } from "./signIn";

/** For what a new build brings along, on a machine that has other things to do. */
const WHOLE_BUILD = { timeout: 60_000 };

/** Two builds are made on the way. */
const LIMIT = { timeout: 400_000 };

test(
  "a till goes from one build to the next without a network, its cart and what was typed too; a build that doesn't start gives way",
  LIMIT,
  async ({ openDevice }) => {
    const site = await serveMovingSite();
    const device = await openDevice({ baseURL: site.url, serviceWorkers: "allow" });
    device.setDefaultTimeout(WHOLE_BUILD.timeout);
    const till = await device.newPage();
    await till.goto("/login");
    await signIn(till, await createOwner("app-update@quorvi.test"));
    await till.getByLabel("Buscar producto").fill("Arroz 500 g");
    await till.getByRole("button", { name: "Agregar Arroz 500 g al carrito" }).click();
    const customer = till.getByLabel("Cliente", { exact: true });
    await customer.fill("María Luz");
    await customer.press("Escape");
    await till.waitForFunction(isWholeBuildStored);

    const nextBuild = await site.deploy({ settings: { VITE_SUPPORT_EMAIL: "dos@quorvi.test" } });
    const notice = till.getByText("Hay una actualizacion lista.").waitFor();
    const newWindow = await device.newPage();
    // What takes too long to arrive opens the next time.
    await expect.poll(() => newWindow.goto("/login").then(() => readBuild(newWindow)), WHOLE_BUILD).toBe(nextBuild);
    await findInCart(newWindow, "Arroz 500 g").waitFor();
    await notice;
    // The site doesn't have this screen's old code any more.
    await till.getByRole("button", { name: "Inventario" }).click();
    await till.getByLabel("Buscar productos").waitFor();
    await till.getByRole("button", { name: "Ventas" }).click();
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
    await site.deploy({ settings: { VITE_SUPPORT_EMAIL: "tres@quorvi.test" }, plugins: [breakStart] });
    const openAgain = async () => {
      await till.reload();
      await findInCart(till, "Arroz 500 g").waitFor();
      return till.evaluate(() => localStorage.getItem("broken-build"));
    };
    await expect.poll(openAgain, WHOLE_BUILD).toBe("opened");
    expect(await readBuild(till)).toBe(nextBuild);
  },
);

/** A copy of the tests' site at an address of its own, where other builds can take its place. */
async function serveMovingSite() {
  const folder = `node_modules/.test-site-${process.pid}-moving`;
  await cp(inject("siteFolder"), folder, { recursive: true });
  const { url, close } = await serveFolder(folder);
  onTestFinished(close);
  return {
    url,
    async deploy({ settings, plugins }: Parameters<typeof buildSite>[1]): Promise<string> {
      const next = `${folder}-next`;
      await buildSite(next, { settings: { VITE_LOCAL_BACKEND_URL: inject("backendUrl"), ...settings }, plugins });
      await rm(folder, { recursive: true });
      await rename(next, folder);
      return JSON.parse(await readFile(`${folder}/login-version.json`, "utf8")).buildId;
    },
  };
}

const breakStart = {
  name: "break-start",
  transform: (code: string, file: string) =>
    file.endsWith("/src/shell/App.tsx")
      ? `${code}\nlocalStorage.setItem("broken-build", "opened"); throw new Error("This build can't start");`
      : undefined,
};

/** Runs in the page. */
async function isWholeBuildStored(): Promise<boolean> {
  const { firstScreens, otherScreens } = await (await fetch("/app-files.json")).json();
  const files = await Promise.all([...firstScreens, ...otherScreens].map((address) => caches.match(address)));
  return files.every(Boolean);
}

function readBuild(page: Page): Promise<string | null> {
  return page.locator("meta[name=quorvi-build]").getAttribute("content");
}

const findInCart = (page: Page, product: string) => page.getByRole("list", { name: "Carrito" }).getByText(product);
