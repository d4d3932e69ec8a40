/*
 * Turns stored settings of unknown shape into complete adapter settings, and says for each adapter
 * whether this device can use it. The readiness always starts from the normalized settings, so a
 * mode is one of the listed ones before it is looked up. Only printing through the browser depends
 * on the device's health; the other answers are fixed by the mode.
 */
import { toFields } from "../../core/rules/cloudValues";
import { readTrimmed } from "../kitchen/stations";
import { type DeviceHealth, readDeviceHealth } from "./deviceHealth";

/**
 * The lists give both the types and the accepted values. A new notifier mode also needs an entry
 * in notifierReadiness, or the types no longer match.
 */
const PRINTING_MODES = ["browser", "local_bridge"] as const;
const NOTIFIER_MODES = ["screen", "manual_pager", "local_bridge"] as const;

type PrintingMode = (typeof PRINTING_MODES)[number];
type NotifierMode = (typeof NOTIFIER_MODES)[number];

/** How a restaurant prints its tickets, and how its guests learn that their order is ready. */
export interface DeviceAdapters {
  printing: { mode: PrintingMode; bridgeLabel: string; autoPrintReady: boolean };
  readyNotifier: { mode: NotifierMode; bridgeLabel: string; requireLocatorCode: boolean };
}

interface Readiness {
  ready: boolean;
  /** Why it isn't, or who does it by hand. */
  reason: string;
}

export interface DeviceAdapterReadiness {
  adapters: DeviceAdapters;
  printing: Readiness;
  readyNotifier: Readiness;
}

/**
 * Doesn't refuse a setting it can't use: an unlisted mode becomes "browser" or "screen", and a
 * switch is on only for a real true, so the text "true" leaves it off.
 */
export function normalizeDeviceAdapters(stored: unknown): DeviceAdapters {
  const { printing, readyNotifier } = toFields(stored);
  const print = toFields(printing);
  const notifier = toFields(readyNotifier);
  return {
    printing: {
      mode: PRINTING_MODES.find((mode) => mode === print.mode) ?? "browser",
      bridgeLabel: readTrimmed(print.bridgeLabel, 80),
      autoPrintReady: print.autoPrintReady === true,
    },
    readyNotifier: {
      mode: NOTIFIER_MODES.find((mode) => mode === notifier.mode) ?? "screen",
      bridgeLabel: readTrimmed(notifier.bridgeLabel, 80),
      requireLocatorCode: notifier.requireLocatorCode === true,
    },
  };
}

/** No bridge has been certified yet, on any device. */
const UNCERTIFIED: Readiness = { ready: false, reason: "El puente local debe certificarse en el dispositivo" };

/**
 * A reason doesn't mean that something is wrong: "manual_pager" is ready and has one. Ask "ready"
 * for that.
 */
const notifierReadiness: Record<NotifierMode, Readiness> = {
  screen: { ready: true, reason: "" },
  manual_pager: { ready: true, reason: "Localizador operado manualmente por el equipo" },
  local_bridge: UNCERTIFIED,
};

/**
 * A caller that already holds a health reading should pass it, as the panel does, so that all it
 * shows comes from the same moment. Otherwise the device is read here.
 */
export function getDeviceAdapterReadiness(
  stored: unknown,
  { browserPrintAvailable }: Pick<DeviceHealth, "browserPrintAvailable"> = readDeviceHealth(),
): DeviceAdapterReadiness {
  const adapters = normalizeDeviceAdapters(stored);
  const browser = {
    ready: browserPrintAvailable,
    reason: browserPrintAvailable ? "" : "Impresión del navegador no disponible",
  };
  return {
    adapters,
    printing: adapters.printing.mode === "browser" ? browser : UNCERTIFIED,
    readyNotifier: notifierReadiness[adapters.readyNotifier.mode],
  };
}
