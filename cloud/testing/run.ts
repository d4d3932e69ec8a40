import { parseCLI, startVitest } from "vitest/node";
import { runFirestoreEmulator } from "../../backend/rights/testing/firestoreEmulator";
import { findMissingForBrowser } from "../../tests/cloud/emulators";
import { runStorageEmulator } from "./storageEmulator";

/**
 * Runs the tests that need Google's emulators: `npm run test:cloud`, with Vitest's options, or with the names of some
 * test files. Any browser test can be named, too: `npm run test:cloud -- tests/sale.test.ts`.
 */
const { filter, options } = parseCLI(["vitest", "run", ...process.argv.slice(2)]);
const browserTests = filter.filter((name) => name.startsWith("tests/"));
const otherTests = filter.filter((name) => !browserTests.includes(name));
/** Why Google's command line can't start its emulators here, once that has been tried. */
let firebaseFault = "";

async function run(config: string, names: string[]): Promise<void> {
  const tests = await startVitest("test", names, { ...options, config, watch: false });
  await tests.close();
}

if (otherTests.length > 0 || filter.length === 0) {
  const emulator = await runFirestoreEmulator();
  if ("missing" in emulator) {
    console.info(`Nothing was tried on Google's Firestore. What is missing here: ${emulator.missing}.`);
  } else {
    process.env.FIRESTORE_EMULATOR_HOST = emulator.host;
    const storage = process.env.FIREBASE_STORAGE_EMULATOR_HOST ? undefined : await tryStorageEmulator();
    if (storage) process.env.FIREBASE_STORAGE_EMULATOR_HOST = storage.host;
    await run("cloud/vitest.config.ts", otherTests);
    await storage?.stop();
    emulator.stop();
    delete process.env.FIRESTORE_EMULATOR_HOST;
    delete process.env.FIREBASE_STORAGE_EMULATOR_HOST;
  }
}

if (browserTests.length > 0 || filter.length === 0) {
  const missing = firebaseFault || findMissingForBrowser();
  if (missing)
    console.info(`No shop's day was tried in a browser on Google's emulators. What is missing here: ${missing}.`);
  else await run("tests/cloud/vitest.config.ts", browserTests.length > 0 ? browserTests : ["tests/cloud/"]);
}

/** Goes on without it where Google's command line is there but can't start: with an old Java, or without a network. */
async function tryStorageEmulator(): ReturnType<typeof runStorageEmulator> {
  try {
    return await runStorageEmulator();
  } catch (error) {
    const said = String(error).split("\n");
    firebaseFault = said.findLast((line) => line.includes("Error")) ?? said.findLast(Boolean) ?? "";
    console.info(`No files were tried on Google's Storage. Its command line says: ${firebaseFault}`);
    return undefined;
  }
}
