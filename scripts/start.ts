import { networkInterfaces } from "node:os";
import { parseArgs } from "node:util";
import { createServer } from "vite";
import { accountUid, samplePeople } from "../backend/auth/samplePeople";
import { addSampleStore } from "../backend/sampleStore";
import { startBackend } from "../backend/startBackend";

const { values: options } = parseArgs({
  options: {
    port: { type: "string", default: "5173" },
    "backend-port": { type: "string", default: "4400" },
    data: { type: "string", default: ".data" },
    network: { type: "boolean", default: false },
  },
});

const LOCAL_HOST = "127.0.0.1";

/** This machine's address in the local network, for phones and tablets beside it. */
function findNetworkAddress(): string {
  const addresses = Object.values(networkInterfaces()).flatMap((list) => list ?? []);
  const found = addresses.find(({ family, internal }) => family === "IPv4" && !internal);
  if (!found) throw new Error("This machine is in no local network.");
  return found.address;
}

async function start(): Promise<void> {
  const address = options.network ? findNetworkAddress() : LOCAL_HOST;
  const host = options.network ? "0.0.0.0" : LOCAL_HOST;
  const backend = await startBackend({ port: Number(options["backend-port"]), dataDir: options.data, host });
  const [owner] = samplePeople;
  await addSampleStore(backend.database, { ...owner, uid: accountUid(owner.sub) });

  process.env.VITE_LOCAL_BACKEND_URL = `http://${address}:${new URL(backend.url).port}`;
  const site = await createServer({ server: { port: Number(options.port), strictPort: true, host } });
  await site.listen();

  const stop = async () => {
    await Promise.all([site.close(), backend.close()]);
    process.exit(0);
  };
  process.once("SIGINT", stop).once("SIGTERM", stop);

  console.log(`\n  Quorvi: http://localhost:${options.port}/`);
  if (options.network) console.log(`  In this network: http://${address}:${options.port}/`);
}

start().catch((error: unknown) => {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
});
