import { loadAppPlugin } from "./nativeApp";
import { subscribeToPlugin } from "./nativeBridge";

/**
 * Whether a person has the application in front of them, in a browser and in the Android shell.
 *
 *   inactive ── at once ──> told        active ── after 220 ms ──> told
 *
 * A return that is undone within that time (a glance at the list of open applications) is never told.
 */
interface NativeAppStateEvent {
  state: "active" | "inactive";
  source: "visibilitychange" | "pause" | "resume" | "appStateChange";
  at: number;
}

type Listener = (event: NativeAppStateEvent) => void;

const ACTIVATION_DELAY_MS = 220;

const listeners = new Set<Listener>();
let sources: Promise<() => void> | undefined;
let toldState: NativeAppStateEvent["state"] = "active";
let activation: ReturnType<typeof setTimeout> | undefined;

export async function subscribeNativeAppState(listener: Listener): Promise<() => void> {
  // A wrapper, since somebody may register the same function twice and remove it once.
  const entry: Listener = (event) => listener(event);
  listeners.add(entry);
  sources ??= installSources();
  await sources;
  return () => {
    if (listeners.delete(entry) && !listeners.size) removeSources();
  };
}

export function subscribeNativeAppResume(
  listener: (event: Pick<NativeAppStateEvent, "source">) => void,
): Promise<() => void> {
  return subscribeNativeAppState(({ state, source }) => {
    if (state === "active") listener({ source });
  });
}

function removeSources(): void {
  void sources?.then((uninstall) => uninstall());
  sources = undefined;
  clearTimeout(activation);
}

async function installSources(): Promise<() => void> {
  toldState = readVisibility();
  const followVisibility = () => setState(readVisibility(), "visibilitychange");
  document.addEventListener("visibilitychange", followVisibility);
  const subscriptions = await subscribeToShell();
  return () => {
    document.removeEventListener("visibilitychange", followVisibility);
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}

async function subscribeToShell(): Promise<(() => void)[]> {
  const plugin = await loadAppPlugin();
  if (!plugin) return [];
  const { App } = plugin;
  return Promise.all([
    subscribeToPlugin(() => App.addListener("pause", () => setState("inactive", "pause"))),
    subscribeToPlugin(() => App.addListener("resume", () => setState("active", "resume"))),
    subscribeToPlugin(() =>
      App.addListener("appStateChange", ({ isActive }) => setState(isActive ? "active" : "inactive", "appStateChange")),
    ),
  ]);
}

function setState(state: NativeAppStateEvent["state"], source: NativeAppStateEvent["source"]): void {
  clearTimeout(activation);
  if (state === "inactive") tell(state, source);
  else activation = setTimeout(() => tell(state, source), ACTIVATION_DELAY_MS);
}

function tell(state: NativeAppStateEvent["state"], source: NativeAppStateEvent["source"]): void {
  if (state === toldState) return;
  toldState = state;
  const event = { state, source, at: Date.now() };
  for (const listener of [...listeners]) {
    try {
      listener(event);
    } catch {
      // One listener that fails must not keep the others from hearing of it.
    }
  }
}

function readVisibility(): NativeAppStateEvent["state"] {
  return document.hidden ? "inactive" : "active";
}
