import { spawn } from "node:child_process";
import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { findFreePorts, findOnPath, hasJava } from "../../backend/rights/testing/firestoreEmulator";
import { findChromium } from "../../scripts/chromium";
import { localWebConfig } from "../../src/core/settings/localProject";

const EMULATORS = ["auth", "functions", "firestore", "storage", "hosting"] as const;
/** Further services that the emulators need. */
const HELPERS = ["hub", "logging", "eventarc", "tasks", "websocket"] as const;

/** The ports of a project's services on this machine. */
export type EmulatorPorts = Record<(typeof EMULATORS)[number] | (typeof HELPERS)[number], number>;

const LONGEST_START_MS = 180_000;

export async function choosePorts(): Promise<EmulatorPorts> {
  const names = [...EMULATORS, ...HELPERS];
  const ports = await findFreePorts(names.length);
  return Object.fromEntries(names.map((name, place) => [name, ports[place]])) as EmulatorPorts;
}

/** Finds Google's command-line tool: the one that FIREBASE_PATH names, otherwise the one on the path. */
export const findFirebase = () => process.env.FIREBASE_PATH || findOnPath("firebase");

export function findMissingForBrowser(): string | undefined {
  if (!findFirebase()) return "Google's command line (npm install -g firebase-tools), or its place in FIREBASE_PATH";
  if (!findChromium()) return "Chromium, or its place in CHROMIUM_PATH";
  return hasJava() ? undefined : "Java 21 or newer (https://adoptium.net)";
}

/**
 * Starts Google's emulators with the folder that would be deployed: the built site, its functions and its rules.
 * Returns a function that stops them.
 */
export async function startEmulators(folder: string, ports: Partial<EmulatorPorts>): Promise<() => Promise<void>> {
  if (ports.functions) await writeFile(join(folder, "functions/.secret.local"), "QUORVI_SECRETS_KEY=only-here\n");
  const settingsFile = join(folder, "firebase.json");
  const { websocket, ...others } = ports;
  const emulators = Object.fromEntries(
    Object.entries(others).map(([name, port]) => [name, { host: "127.0.0.1", port }] as [string, object]),
  );
  const settings = {
    ...JSON.parse(await readFile(settingsFile, "utf8")),
    emulators: {
      ...emulators,
      firestore: { ...emulators.firestore, websocketPort: websocket },
      ui: { enabled: false },
    },
  };
  await writeFile(settingsFile, JSON.stringify(settings));

  const names = EMULATORS.filter((name) => ports[name]);
  const options = ["--only", names.join(), "--project", localWebConfig.projectId];
  // Each Storage emulator deletes its files when it starts, and by default all emulators on a machine keep them in the
  // same folder.
  const ownPlace = await mkdtemp(join(tmpdir(), "quorvi-"));
  const tools = spawn(findFirebase() ?? "", ["emulators:start", ...options], {
    cwd: folder,
    // The timeout for finding the project's functions, in seconds. The default of ten is too short on a busy machine.
    env: { ...process.env, TMPDIR: ownPlace, FUNCTIONS_DISCOVERY_TIMEOUT: "120" },
    stdio: ["ignore", "pipe", "pipe"],
  });
  const ended = new Promise<void>((resolve) => tools.once("close", () => resolve()));
  const stop = async () => {
    tools.kill("SIGINT");
    await ended;
    await rm(ownPlace, { recursive: true });
  };
  let said = "";
  await new Promise<void>((resolve, reject) => {
    const fail = (what: string) => reject(new Error(`Google's emulators ${what}:\n${said}`));
    const limit = setTimeout(() => fail("don't get ready"), LONGEST_START_MS);
    const listen = (text: Buffer) => {
      if (process.env.QUORVI_SHOW_EMULATORS) process.stdout.write(text);
      said += text;
      if (said.includes("Failed to load function")) fail("have no functions");
      if (said.includes("All emulators ready")) resolve();
    };
    tools.stdout.on("data", listen);
    tools.stderr.on("data", listen);
    tools.once("error", reject);
    void ended.then(() => fail("ended")).finally(() => clearTimeout(limit));
  }).catch(async (error) => {
    await stop();
    throw error;
  });
  return stop;
}
