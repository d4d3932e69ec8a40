import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdir, writeFile } from "node:fs/promises";
import { dirname } from "node:path";
import { expect, inject, onTestFinished } from "vitest";
import { findSafariEngine } from "../scripts/safariEngine";
import { ONE_STEP } from "./browserTest";
import { writeSession } from "./cloudSession";
import type { Person } from "./signIn";

/** A page in Safari's engine, which Playwright can't drive: it has a driver of its own, with a protocol over HTTP. */
export interface SafariPage {
  open(path: string): Promise<void>;
  goBack(): Promise<void>;
  /** Runs a function in the page, and waits for what it promises. */
  run<Result, Given extends unknown[]>(
    work: (...given: Given) => Result | Promise<Result>,
    ...given: Given
  ): Promise<Result>;
  /** Presses the button whose name begins so, as soon as it can be pressed. */
  press(name: string): Promise<void>;
  waitForText(text: string): Promise<void>;
}

/** Opens the owner's store in a new browser, where they are already signed in. */
export async function openSafariTill(owner: Person): Promise<SafariPage> {
  const page = await openSafari();
  // Only a picture, since a page of Quorvi would open databases, and leaving it then can hold up the next one.
  await page.open("/apple-touch-icon-v10.png");
  await page.run(
    (session) => {
      localStorage.setItem("quorvi:install-notice:dismissed:v1", "1");
      localStorage.setItem("firebase:authUser:local:[DEFAULT]", session);
    },
    await writeSession(owner),
  );
  await page.open("/login");
  return page;
}

/** Opens an empty page in a new browser. */
export async function openSafari(): Promise<SafariPage> {
  const call = await startBrowser();
  const run: SafariPage["run"] = (work, ...given) =>
    call("execute/sync", { script: `return (${work})(...arguments)`, args: given });
  // While one page takes another's place, there is none to ask.
  const waitUntil = <Given extends unknown[]>(what: string, isSo: (...given: Given) => boolean, ...given: Given) =>
    expect.poll(() => run(isSo, ...given).catch(String), { ...ONE_STEP, message: what }).toBe(true);
  return {
    open: (path) => call("url", { url: new URL(path, inject("siteUrl")).href }),
    goBack: () => call("back", {}),
    run,
    press: (name) => waitUntil(`press on ${name}`, pressButton, name),
    waitForText: (text) => waitUntil(text, (wanted) => document.body.textContent.includes(wanted), text),
  };
}

/** Runs in the page. */
function pressButton(name: string): boolean {
  const isWanted = (button: HTMLButtonElement) =>
    !button.disabled && (button.ariaLabel ?? button.textContent).trim().startsWith(name);
  const button = [...document.querySelectorAll("button")].find(isWanted);
  button?.click();
  return Boolean(button);
}

type Call = <Answer>(path: string, order?: object) => Promise<Answer>;

const WITHOUT_GRAPHICS_CARD = { WEBKIT_DISABLE_COMPOSITING_MODE: "1", WEBKIT_DISABLE_DMABUF_RENDERER: "1" };

/** Starts a browser without any data, which ends with the test. */
async function startBrowser(): Promise<Call> {
  const engine = findSafariEngine();
  if (!engine) throw new Error("Safari's engine isn't installed");
  const screen = start(engine.screen, ["-displayfd", "3", "-nolisten", "tcp", "-screen", "0", "1280x1024x24"]);
  const [display] = await once(screen.stdio[3] as NodeJS.ReadableStream, "data");
  // Below the ports that the system gives to others.
  const port = 20_000 + Math.floor(Math.random() * 10_000);
  start(engine.driver, [`--port=${port}`], { DISPLAY: `:${String(display).trim()}`, ...WITHOUT_GRAPHICS_CARD });

  const send = async <Answer>(path: string, order?: object, method = order ? "POST" : "GET"): Promise<Answer> => {
    const response = await fetch(`http://127.0.0.1:${port}/${path}`, { method, body: order && JSON.stringify(order) });
    const { value } = (await response.json()) as { value: Answer };
    if (!response.ok) throw new Error(`${path} answered ${JSON.stringify(value)}`);
    return value;
  };
  const isReady = () => send<{ ready: boolean }>("status").then(({ ready }) => ready, String);
  await expect.poll(isReady, ONE_STEP).toBe(true);
  const { sessionId } = await send<{ sessionId: string }>("session", { capabilities: {} });
  const call: Call = (path, order) => send(`session/${sessionId}/${path}`, order);
  onTestFinished(async ({ task }) => {
    if (task.result?.errors?.length) {
      const path = "node_modules/.failed-browser-tests/safari.png";
      await mkdir(dirname(path), { recursive: true });
      await writeFile(path, await call<string>("screenshot"), "base64");
      console.log(`The screen at the failure: ${path}`);
    }
    await send(`session/${sessionId}`, undefined, "DELETE");
  });
  return call;
}

/** Starts a process with its own group, which is ended as a whole. */
function start(program: string, options: string[], settings: Record<string, string> = {}): ChildProcess {
  const started = spawn(program, options, {
    env: { ...process.env, ...settings },
    detached: true,
    stdio: ["ignore", "ignore", "ignore", "pipe"],
  });
  onTestFinished(async () => {
    if (started.exitCode !== null || !started.pid) return;
    const ended = once(started, "exit");
    process.kill(-started.pid, "SIGKILL");
    await ended;
  });
  return started;
}
