/*
 * Starts the whole product on one machine: the backend, sample data in its database, and then
 * Vite's server for the site. The order matters, since the samples and the proxy need the
 * backend's address, and the site reads its settings from variables that are set just before its
 * server is created. The options decide the ports, the data folder and whether other devices can
 * connect. Both servers run until a signal closes them.
 */
import { randomBytes } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { networkInterfaces } from "node:os";
import { dirname, resolve } from "node:path";
import { parseArgs } from "node:util";
import { createServer } from "vite";
import { accountUid, sampleMaker, samplePeople } from "../backend/auth/samplePeople";
import { MARKETPLACE_PATH } from "../backend/mercadoLibre/played/paths";
import { addSampleStore } from "../backend/sampleStore";
import { addSampleOffice } from "../backend/samples/office/sampleOffice";
import { addSampleRestaurant } from "../backend/samples/restaurant/sampleRestaurant";
import { SCENE_PHOTOS_PATH } from "../backend/samples/scenePhotos";
import { SAMPLE_SHOP_PATH } from "../backend/samples/shop/sampleShop";
import { PORTAL_PATH } from "../backend/shipping/played/portal/page";
import { startBackend } from "../backend/startBackend";
import { META_PATH } from "../backend/whatsapp/played/metaPages";
import { localWebConfig } from "../src/core/settings/localProject";
import { designSampleStore } from "../src/store-design/testing/designStore";
import { passOnStoreFiles } from "./site/storeFiles";

const { values: options } = parseArgs({
  options: {
    port: { type: "string", default: "5173" },
    "backend-port": { type: "string", default: "4400" },
    data: { type: "string", default: ".data" },
    network: { type: "boolean", default: false },
  },
});

const LOCAL_HOST = "127.0.0.1";

function readPort(name: "port" | "backend-port"): number {
  // Text that isn't a number becomes `NaN` and an empty value becomes 0, and both are refused.
  const port = Number(options[name]);
  if (Number.isInteger(port) && port > 0 && port < 65_536) return port;
  throw new Error(`--${name} needs a number between 1 and 65535, not "${options[name]}".`);
}

/** Returns this machine's address in the local network, with which phones and tablets can open the site. */
function findNetworkAddress(): string {
  const addresses = Object.values(networkInterfaces()).flatMap((list) => list ?? []);
  // With several network cards, the first outer IPv4 address counts.
  const found = addresses.find(({ family, internal }) => family === "IPv4" && !internal);
  if (!found) throw new Error("This machine is in no local network.");
  return found.address;
}

/**
 * Returns the key for the secrets of stores. It is stored beside the data folder, so that a copy of the folder alone
 * doesn't reveal them.
 */
function readSecretsKey(): string {
  if (process.env.QUORVI_SECRETS_KEY) return process.env.QUORVI_SECRETS_KEY;
  // `resolve` drops a slash at the end, so `.data` and `.data/` both lead to the file `.data-key`.
  const file = `${resolve(options.data)}-key`;
  // Written only at the first start. Later ones must read the same key, or they couldn't open the
  // secrets that are already stored.
  if (!existsSync(file)) {
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, randomBytes(32).toString("hex"), { mode: 0o600 });
  }
  return readFileSync(file, "utf8").trim();
}

async function start(): Promise<void> {
  const address = options.network ? findNetworkAddress() : LOCAL_HOST;
  const host = options.network ? "0.0.0.0" : LOCAL_HOST;
  const [port, backendPort] = [readPort("port"), readPort("backend-port")];
  const backend = await startBackend({ port: backendPort, dataDir: options.data, secretsKey: readSecretsKey(), host });
  // The same person owns all three samples, so one account reaches each of them.
  const [owner] = samplePeople;
  const account = { ...owner, uid: accountUid(owner.sub) };
  const premiumStoreConfig = { ...designSampleStore("standard", `${backend.url}${SCENE_PHOTOS_PATH}`) };
  const files = { url: backend.url, bucket: localWebConfig.storageBucket };
  await addSampleStore(backend.database, account, { catalogEnabled: true, premiumStoreConfig }, files);
  await addSampleRestaurant(backend.database, account, files);
  await addSampleOffice(backend.database, account, localWebConfig.storageBucket);

  // The site and the functions both recognise Quorvi's own staff by this setting.
  process.env.VITE_DEVELOPER_EMAILS ??= sampleMaker.email;
  process.env.VITE_LOCAL_BACKEND_URL = `http://${address}:${backendPort}`;
  // Makes the links that stores share lead to this machine instead of the real site.
  const siteAddress = `http://${options.network ? address : "quorvi.localhost"}:${port}`;
  process.env.VITE_PRODUCT_ADDRESS = siteAddress;
  process.env.VITE_PREMIUM_STORE_PILOT_SLUGS ??= "la-esquina";
  process.env.VITE_ELECTRONIC_INVOICE_PILOT_SLUGS ??= "la-esquina";
  const proxy = passOnStoreFiles(backend.url);
  // Without `strictPort`, Vite would move to the next free port when this one is taken, and the
  // addresses set above would lead nowhere.
  const site = await createServer({ server: { port, strictPort: true, host, proxy } });
  await site.listen();

  const stop = async () => {
    await Promise.all([site.close(), backend.close()]);
    process.exit(0);
  };
  // Each signal is handled once, so pressing Ctrl+C again doesn't start a second closing.
  process.once("SIGINT", stop).once("SIGTERM", stop);

  console.log(`\n  Quorvi: http://localhost:${port}/login`);
  console.log(`  Its public home page: http://localhost:${port}/`);
  console.log(`  A shop whose products can be imported: ${backend.url}${SAMPLE_SHOP_PATH}`);
  console.log(`  The carriers' portal, with an account to connect: ${backend.url}${PORTAL_PATH}`);
  console.log(`  The marketplace that the sample store can sell on: ${backend.url}${MARKETPLACE_PATH}`);
  console.log(`  What its customers would read at WhatsApp: ${backend.url}${META_PATH}`);
  console.log(`  The sample store's catalog, once it is published: ${siteAddress}/catalogo/la-esquina`);
  console.log(`  Its online store, then too: ${siteAddress}/tienda/la-esquina`);
  if (options.network) console.log(`  In this network: http://${address}:${port}/`);
}

// Ends the process explicitly, since a backend that is already listening would keep it alive after
// a later step has failed.
start().catch((error: unknown) => {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
});
