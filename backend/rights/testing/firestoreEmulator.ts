import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { existsSync, realpathSync } from "node:fs";
import type { AddressInfo } from "node:net";
import { createServer } from "node:net";
import { delimiter, dirname, join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { PROJECT_ID } from "../../auth/tokens";
import type { PlainRecord } from "../../firestore/values";
import { type FirestoreRequest, write } from "./firestoreRequests";

/** Google's own Firestore, which applies the rules that a deployed project gets. */
export interface FirestoreEmulator {
  /** Empties the emulator, and loads other rules and documents. */
  begin(rules: string, documents: Record<string, PlainRecord>): Promise<void>;
  isAllowed(request: FirestoreRequest, token: string | undefined): Promise<boolean>;
  stop(): void;
}

const JAR = "platform/cloud-firestore-emulator/cloud-firestore-emulator.jar";
const MAIN_CLASS = "com.google.cloud.datastore.emulator.firestore.CloudFirestore";
/**
 * The emulator runs for a minute, beside other tests. What Java does to become faster later would cost more than it
 * saves.
 */
const JAVA_OPTIONS = ["-XX:TieredStopAtLevel=1", "-XX:+UseSerialGC", "-Duser.language=en"];
const LONGEST_START_MS = 120_000;
/** The emulator takes 500 writes in one commit. */
const WRITES_AT_ONCE = 400;
const MOST_ATTEMPTS = 5;

/** Returns undefined if there is no emulator. */
export async function findFirestoreEmulator(): Promise<FirestoreEmulator | undefined> {
  const running = await runFirestoreEmulator();
  return "missing" in running ? undefined : connect(`http://${running.host}`, running.stop);
}

interface RunningEmulator {
  /** The address, such as "127.0.0.1:8080". */
  host: string;
  stop(): void;
}

/** Uses the emulator at `FIRESTORE_EMULATOR_HOST`, or else starts one, if Google's command line tools have it. */
export async function runFirestoreEmulator(): Promise<RunningEmulator | { missing: string }> {
  const host = process.env.FIRESTORE_EMULATOR_HOST;
  if (host) return { host, stop: () => {} };
  const jar = findJar();
  if (!jar) return { missing: "Google's Firestore emulator (gcloud components install cloud-firestore-emulator)" };
  if (!hasJava()) return { missing: "Java 17 or newer, for Google's Firestore emulator (https://adoptium.net)" };
  return (await startEmulator(jar)) ?? { missing: "Google's Firestore emulator: it is here, and didn't start" };
}

export const hasJava = () => spawnSync("java", ["-version"]).status === 0;

export function findOnPath(command: string): string | undefined {
  const folders = (process.env.PATH ?? "").split(delimiter);
  return folders.map((folder) => join(folder, command)).find(existsSync);
}

function findJar(): string | undefined {
  const commandLine = findOnPath("gcloud");
  const jar = commandLine && join(dirname(realpathSync(commandLine)), "..", JAR);
  return jar && existsSync(jar) ? jar : undefined;
}

/** The emulator ends together with the process that holds its input, in whatever way that process ends. */
const UNTIL_INPUT_ENDS = 'java "$@" <&- & java=$!; (cat; kill $java) <&0 >/dev/null 2>&1 & wait $java';

async function startEmulator(jar: string): Promise<RunningEmulator | undefined> {
  const [port] = await findFreePorts(1);
  const place = ["start", "--host=127.0.0.1", `--port=${port}`];
  const command = ["-c", UNTIL_INPUT_ENDS, "emulator", ...JAVA_OPTIONS, "-cp", jar, MAIN_CLASS, ...place];
  const shell = spawn("bash", command, { stdio: ["pipe", "ignore", "ignore"] });
  // Without a shell there is no emulator, which the loop below notices.
  shell.once("error", () => {});
  const host = `127.0.0.1:${port}`;
  const latest = Date.now() + LONGEST_START_MS;
  while (shell.pid && shell.exitCode === null && Date.now() < latest) {
    // Another server can have taken the port in the meantime.
    const greeting = await fetch(`http://${host}`).then(
      (answer) => answer.text(),
      () => "",
    );
    const isReady = greeting.trim() === "Ok";
    if (isReady) return { host, stop: () => shell.stdin.end() };
    await pause(200);
  }
  shell.stdin.end();
  return undefined;
}

export async function findFreePorts(count: number): Promise<number[]> {
  const servers = Array.from({ length: count }, () => createServer().listen(0, "127.0.0.1"));
  await Promise.all(servers.map((server) => once(server, "listening")));
  const ports = servers.map((server) => (server.address() as AddressInfo).port);
  await Promise.all(servers.map((server) => once(server.close(), "close")));
  return ports;
}

function connect(url: string, stop: () => void): FirestoreEmulator {
  const send = ({ verb, parent, body }: FirestoreRequest, token: string | undefined) =>
    fetch(`${url}/v1/${parent}:${verb}`, {
      method: "POST",
      headers: token ? { Authorization: `Bearer ${token}` } : {},
      body: JSON.stringify(body),
    });
  const manage = async (method: string, place: string, body?: object) => {
    const answer = await fetch(`${url}/emulator/v1/projects/${PROJECT_ID}${place}`, {
      method,
      body: JSON.stringify(body),
    });
    if (!answer.ok) throw new Error(await answer.text());
  };
  return {
    async begin(rules, documents) {
      await manage("DELETE", "/databases/(default)/documents");
      await manage("PUT", ":securityRules", { rules: { files: [{ name: "rules", content: rules }] } });
      const records = Object.entries(documents);
      while (records.length > 0) {
        // For the emulator, the token "owner" stands for somebody who may write past all rules.
        const answer = await send(write(...records.splice(0, WRITES_AT_ONCE)), "owner");
        if (!answer.ok) throw new Error(await answer.text());
      }
    },
    async isAllowed(request, token) {
      for (let attempt = 1; ; attempt++) {
        const { isOk, text } = await send(request, token).then(
          async (answer) => ({ isOk: answer.ok, text: await answer.text() }),
          (failure: unknown) => ({ isOk: false, text: String(failure) }),
        );
        if (text.includes('"PERMISSION_DENIED"')) return false;
        if (isOk) return true;
        // On a busy machine, two changes of one record can get in each other's way, or an answer can get lost.
        if (attempt === MOST_ATTEMPTS)
          throw new Error(`${JSON.stringify(request).slice(0, 300)}: ${text.slice(0, 300)}`);
        await pause(attempt * 500);
      }
    },
    stop,
  };
}
