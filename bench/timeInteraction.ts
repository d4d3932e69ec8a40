import type { Browser, BrowserContextOptions, CDPSession, Page } from "playwright-core";
import { switchesOf } from "../backend/testing/switches";
import type { KitSection } from "../kit/KitPage";
import { answerInvitations } from "../tests/answeredInvitations";
import { signIn } from "../tests/signIn";
import { type BareReact, openBareReact, readMarkup } from "./bareReact";
import type { BenchTools, Figure } from "./figure";
import { fillOpenStore } from "./returningOwner";

const ROUNDS = 15;
export const SLOWDOWN = 6;
/** A delay that people don't notice. */
const FRAME_MS = 1_000 / 60;
export const PHONE = {
  viewport: { width: 360, height: 740 },
  hasTouch: true,
  isMobile: true,
  reducedMotion: "reduce",
  serviceWorkers: "block",
} as const;

export interface Place {
  x: number;
  y: number;
}

export interface Interaction {
  name: string;
  /** The names of the events that belong to the gesture. */
  events: string[];
  /** By default a small phone. */
  device?: BrowserContextOptions;
  /** The greatest number of frames that the answer may take; by default one. */
  frames?: number;
  /** Opens the page for the gesture; by default the page of components. */
  open?(page: Page, tools: BenchTools): Promise<unknown>;
  prepare(page: Page): Promise<Place>;
  act(hand: { page: Page; devTools: CDPSession; place: Place; round: number }): Promise<unknown>;
  undo?(page: Page): Promise<unknown>;
}

/** Measures the scripts, styles and layout that answer one gesture, on a processor as slow as those of cheap phones. */
export const timeInteraction = ({
  name,
  events,
  device: ownDevice = PHONE,
  frames = 1,
  open,
  prepare,
  act,
  undo,
}: Interaction): Figure => ({
  name: `${name} on a processor ${SLOWDOWN} times slower, against ${frames === 1 ? "one frame" : `${frames} frames`}`,
  unit: "ms",
  async measure(tools) {
    const { browser, siteUrl } = tools;
    const device = await browser.newContext(ownDevice);
    const page = await device.newPage();
    await (open ? open(page, tools) : openKit(page, siteUrl));
    const devTools = await device.newCDPSession(page);
    const place = await prepare(page);
    const actThere = (there: Page, round: number) => act({ page: there, devTools, place, round });
    const actOnce = async (round: number) => {
      await actThere(page, round);
      await drawFrame(page);
    };
    const takeBack = async () => {
      await undo?.(page);
      await drawFrame(page);
    };
    await actOnce(0);
    const times = { ours: [] as number[], baseline: [frames * FRAME_MS], bareReact: [] as number[] };
    let bare: BareReact | undefined;
    if (events.includes("input") || events.includes("click")) {
      await takeBack();
      const markup = await readMarkup(page, () => actOnce(1));
      bare = await openBareReact(await browser.newContext(ownDevice), siteUrl, markup);
    }
    for (let round = 2; round < ROUNDS + 2; round++) {
      await takeBack();
      times.ours.push(await timeAnswer(page, events, () => actThere(page, round)));
      if (!bare) continue;
      times.bareReact.push(await timeAnswer(bare.page, events, () => actThere(bare.page, round)));
      await bare.undo();
    }
    await Promise.all([page, bare?.page].map((each) => each?.context().close()));
    return times;
  },
});

interface TraceEvent {
  name: string;
  /** In microseconds, like the following fields. */
  ts: number;
  dur?: number;
  /** The duration without the time in which the processor worked for others. */
  tdur?: number;
  args: { data?: { type?: string } };
}

async function timeAnswer(page: Page, events: string[], act: () => Promise<unknown>): Promise<number> {
  const browser = page.context().browser() as Browser;
  await browser.startTracing(page, { categories: ["devtools.timeline"] });
  await act();
  await drawFrame(page);
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString()) as { traceEvents: TraceEvent[] };
  return measureAnswer(
    traceEvents.sort((a, b) => a.ts - b.ts),
    events,
  );
}

/**
 * Adds up the work from the gesture's first event on. Styles and layout that a script has caused are part of its event,
 * and count once. The processor is slowed down by calculation, since the browser's own slowdown would also extend the
 * time in which it works for others.
 */
function measureAnswer(work: TraceEvent[], events: string[]): number {
  const isGesture = ({ name, args }: TraceEvent) => name === "EventDispatch" && events.includes(args.data?.type ?? "");
  const start = work.find(isGesture)?.ts ?? Number.NaN;
  let countedUntil = start;
  let total = 0;
  for (const part of work) {
    const isWork = isGesture(part) || ["FireAnimationFrame", "UpdateLayoutTree", "Layout"].includes(part.name);
    const end = part.ts + (part.dur ?? 0);
    if (!isWork || part.ts < countedUntil || end <= countedUntil) continue;
    total += part.tdur ?? 0;
    countedUntil = end;
  }
  return (total / 1_000) * SLOWDOWN;
}

export async function centerOf(page: Page, selector: string): Promise<Place> {
  const element = page.locator(selector);
  await element.scrollIntoViewIfNeeded();
  const box = await element.boundingBox();
  if (!box) throw new Error(`${selector} is not in sight`);
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}

function drawFrame(page: Page): Promise<void> {
  return page.evaluate(
    () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(() => resolve()))),
  );
}

export function touch(devTools: CDPSession, type: "touchStart" | "touchMove", point: Place): Promise<unknown> {
  return devTools.send("Input.dispatchTouchEvent", { type, touchPoints: [point] });
}

/** Opens the page of components, or just one of its sections. */
export async function openKit(page: Page, siteUrl: string, section?: KitSection): Promise<void> {
  // Waits for all sections, since they load one after another and would be drawn during the measurement.
  await page.goto(`${siteUrl}/kit/index.html${section ? `?only=${section}` : ""}`, { waitUntil: "networkidle" });
  // Stops animations, which would be measured, too.
  await page.addStyleTag({ content: "* { animation: none !important }" });
}

export async function openStore(page: Page, { siteUrl, backendUrl }: BenchTools): Promise<void> {
  // Each run has a new owner with a single store to open.
  const owner = { name: "Ana Torres", email: `${crypto.randomUUID()}@quorvi.test` };
  await switchesOf({ url: backendUrl }).addSampleStore(owner);
  await answerInvitations(page);
  await page.goto(`${siteUrl}/login`);
  await signIn(page, owner);
}

/**
 * Opens a store with the records of many years on the device. The shop has no network, and the cloud has none of them.
 */
export async function openLargeStore(page: Page, tools: BenchTools): Promise<void> {
  await openStore(page, tools);
  await page.getByRole("button", { name: "Inventario" }).waitFor();
  await fillOpenStore(page, tools.siteUrl);
  await page.route(`${tools.backendUrl}/**`, (request) => request.abort());
  await page.goto(`${tools.siteUrl}/login`);
}

export function showSales(page: Page): Promise<void> {
  return page.getByRole("button", { name: "Carrito" }).tap();
}
