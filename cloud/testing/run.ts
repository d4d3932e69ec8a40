import { parseCLI, startVitest } from "vitest/node";
import { runFirestoreEmulator } from "../../backend/rules/firestoreEmulator";

/** What needs Google's Firestore emulator: `npm run test:cloud`, with names of files or Vitest's options for some of it. */
const emulator = await runFirestoreEmulator();
if ("missing" in emulator) {
  console.info(`Nothing was tried on Google's Firestore. What is missing here: ${emulator.missing}.`);
} else {
  process.env.FIRESTORE_EMULATOR_HOST = emulator.host;
  const { filter, options } = parseCLI(["vitest", "run", ...process.argv.slice(2)]);
  const run = await startVitest("test", filter, { ...options, config: "cloud/vitest.config.ts", watch: false });
  await run.close();
  emulator.stop();
}
