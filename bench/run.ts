import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium } from "playwright-core";
import { findChromium } from "../scripts/chromium";
import { serveBuiltSite } from "../tests/builtSite";
import { buyerQuote } from "./buyerQuote";
import { catalogPublication } from "./catalogPublication";
import { committedWrite } from "./committedWrite";
import { customersOpening } from "./customersOpening";
import { deviceDatabase } from "./deviceDatabase";
import { type Figure, median } from "./figure";
import { financesAfterSale } from "./financesAfterSale";
import { firstProducts } from "./firstProduct";
import { firstScreens } from "./firstScreens";
import { interactions } from "./interactions";
import { pageOpenings } from "./pageOpenings";
import { queuedSales } from "./queuedSales";
import { restaurantMemory } from "./restaurantMemory";
import { returningOwner } from "./returningOwner";
import { saleCommit } from "./saleCommit";
import { tillStart } from "./tillStart";

const FIGURES: Figure[] = [
  committedWrite,
  deviceDatabase,
  ...saleCommit,
  ...queuedSales,
  returningOwner,
  ...tillStart,
  ...firstScreens,
  ...pageOpenings,
  customersOpening,
  financesAfterSale,
  restaurantMemory,
  ...interactions,
  ...catalogPublication,
  ...firstProducts,
  buyerQuote,
];

/** "npm run bench -- charging" only runs the figures with this word in their names. */
const [, , wanted = ""] = process.argv;
const chosen = FIGURES.filter(({ name }) => name.toLowerCase().includes(wanted.toLowerCase()));
if (chosen.length === 0) {
  console.log(`No figure has "${wanted}" in its name. There are:\n${FIGURES.map(({ name }) => name).join("\n")}`);
  process.exit(1);
}

const dataDir = await mkdtemp(join(tmpdir(), "quorvi-bench-"));
const benchPages = [
  "write",
  "emptyReact",
  "bareReact",
  "deviceDatabase",
  "saleCommit",
  "queuedSales",
  "cashRegister",
  "catalogPublication",
];
const extraPages = [...benchPages.map((name) => `bench/pages/${name}.html`), "kit/index.html"];
const site = await serveBuiltSite({ folder: "node_modules/.bench-site", dataDir, extraPages, isCompressed: true });
const browser = await chromium.launch({ executablePath: findChromium() });
const { url: backendUrl, database } = site.backend;
const tools = { browser, siteUrl: site.url, backendUrl, database };
try {
  for (const { name, unit, measure } of chosen) {
    const { ours, baseline, bareReact = [] } = await measure(tools);
    const our = median(ours);
    const compare = (others: number[]) =>
      `×${(our / median(others)).toFixed(2)} (${our.toFixed(1)} against ${median(others).toFixed(1)} ${unit})`;
    const besides = bareReact.length ? `; against the same elements drawn by React alone, ${compare(bareReact)}` : "";
    console.log(`${name}: ${compare(baseline)}${besides}`);
  }
} finally {
  await browser.close();
  await site.close();
  await rm(dataDir, { recursive: true });
}
