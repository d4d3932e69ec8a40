// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openAndroidShell } from "./testing/androidShell";

/**
 * What the shell should get for a plain light page. `edgeToEdge` is left out here because the
 * assertion adds it to each expected value.
 */
const LIGHT = {
  statusBarColor: "#00000000",
  navigationBarColor: "#00000000",
  surfaceColor: "#ffffff",
  darkIcons: true,
};
const DARK = { ...LIGHT, surfaceColor: "#000000", darkIcons: false };

type SystemBars = typeof import("./systemBars");

/**
 * Opens the shell before the import, since the plugin looks for its native side while it is being
 * registered. The fresh import also starts the module's counters at zero, so no request leaks in
 * from another test. `answers` replaces the default empty answers method by method.
 */
async function openSystemBars(answers: Record<string, unknown> = {}) {
  const methods = {
    setSystemBars: {},
    getSystemBars: {},
    setEmbeddedPortalKeyboardMode: {},
    setStoreSettingsViewportMode: {},
  };
  const { calls } = openAndroidShell({ QuorviSystemBars: { ...methods, ...answers } });
  const bars = await import("./systemBars");
  const sentTo = (method: string) => calls.filter((call) => call.method === method).map(({ options }) => options);
  return { bars, calls, sentTo };
}

/**
 * Each case may cause several calls to the shell; the test compares the last one, which holds the
 * combined result of all requests.
 */
const cases: { screen: string; open: (bars: SystemBars) => Promise<unknown>; shown: object }[] = [
  { screen: "a light page", open: (bars) => bars.setNativeSystemBars(), shown: LIGHT },
  {
    screen: "a sheet on a dark page",
    open: async (bars) => {
      await bars.setNativeSystemBars({ darkMode: true });
      await bars.setNativeModalStatusBarTransparent(true);
    },
    shown: DARK,
  },
  {
    screen: "a sheet on a light page",
    // The page is light, yet the icons turn light as well, because a transparent request switches
    // dark icons off whatever the theme.
    open: (bars) => bars.setNativeModalStatusBarTransparent(true),
    shown: { ...LIGHT, darkIcons: false },
  },
  {
    screen: "a full-screen modal over a sheet",
    open: async (bars) => {
      await bars.setNativeModalStatusBarTransparent(true);
      // The transparent request is still open here. The solid one wins, and dark icons return with
      // it.
      await bars.setNativeModalSystemBarsSolid(true);
    },
    shown: { ...LIGHT, statusBarColor: "#ffffff" },
  },
  {
    screen: "a dark full-screen modal on a light page",
    open: (bars) => bars.setNativeModalSystemBarsSolid(true, { darkMode: true }),
    shown: { ...DARK, statusBarColor: "#000000" },
  },
  {
    screen: "a light page after its dark modal closed",
    open: async (bars) => {
      await bars.setNativeModalSystemBarsSolid(true, { darkMode: true });
      // Closing the last solid modal must also forget its dark theme, or the light page would keep
      // black surfaces.
      await bars.setNativeModalSystemBarsSolid(false);
    },
    shown: LIGHT,
  },
  {
    screen: "a screen with a surface of its own",
    // Spaces around a colour are cut off, eight digits are accepted beside six, and the letters
    // keep their case.
    open: (bars) =>
      bars.setNativeScreenSystemBarSurface(true, { surfaceColor: " #f9fafb ", navigationBarColor: "#F9FAFBCC" }),
    shown: { ...LIGHT, surfaceColor: "#f9fafb", navigationBarColor: "#F9FAFBCC" },
  },
  {
    screen: "a full-screen modal over that screen",
    // While a solid modal is open the screen's own surface is ignored, so white comes back instead
    // of #f9fafb.
    open: async (bars) => {
      await bars.setNativeScreenSystemBarSurface(true, { surfaceColor: "#f9fafb" });
      await bars.setNativeModalSystemBarsSolid(true);
    },
    shown: { ...LIGHT, statusBarColor: "#ffffff" },
  },
  {
    screen: "a screen whose colours are none",
    // The first colour lacks its # and the second has three digits, so both fall back to the
    // defaults.
    open: (bars) => bars.setNativeScreenSystemBarSurface(true, { surfaceColor: "f9fafb", navigationBarColor: "#fff" }),
    shown: LIGHT,
  },
];

test.each(cases)("the phone's bars fit $screen", async ({ open, shown }) => {
  const { bars, sentTo } = await openSystemBars();
  await open(bars);
  expect(sentTo("setSystemBars").at(-1)).toEqual({ ...shown, edgeToEdge: true });
});

test("styles learn how high the bars are, and keep what they know when a height can't be true", async () => {
  // Both heights are rounded up: 24.2 becomes 25px and 47.5 becomes 48px.
  const metrics = { statusBarHeightCssPx: 24.2, navigationBarHeightCssPx: 47.5 };
  const { bars } = await openSystemBars({ setSystemBars: () => ({ metrics }) });
  const readHeights = () =>
    ["top", "bottom"].map((side) => document.documentElement.style.getPropertyValue(`--quorvi-native-safe-${side}`));
  expect(await bars.setNativeSystemBars()).toBe(true);
  expect(readHeights()).toEqual(["25px", "48px"]);
  // Zero counts as no height, and 130 is over the limit of 128 for the navigation bar, so neither
  // replaces the earlier value.
  Object.assign(metrics, { statusBarHeightCssPx: 0, navigationBarHeightCssPx: 130 });
  await bars.setNativeSystemBars();
  expect(readHeights()).toEqual(["25px", "48px"]);
});

test("the shell hears of a viewport mode from its first owner and its last", async () => {
  const { bars, sentTo } = await openSystemBars();
  // The owners go 1, 2, 1. Just the step from 0 to 1 reaches the shell, though each call answers
  // true.
  for (const isActive of [true, true, false]) {
    expect(await bars.setNativeStoreSettingsViewportMode(isActive)).toBe(true);
  }
  expect(sentTo("setStoreSettingsViewportMode")).toEqual([{ active: true }]);
  // Now the count falls from 1 to 0, which is the second change worth sending.
  await bars.setNativeStoreSettingsViewportMode(false);
  expect(sentTo("setStoreSettingsViewportMode")).toEqual([{ active: true }, { active: false }]);
});

test("a mode that fails tells its owner, and what was asked after it still happens in order", async () => {
  const { bars, calls } = await openSystemBars({
    setStoreSettingsViewportMode: () => Promise.reject(new Error("no window")),
  });
  // The three calls start without waiting for each other, so their order in the log comes from the
  // module's queue and not from this test.
  const answers = await Promise.allSettled([
    bars.setNativeStoreSettingsViewportMode(true),
    bars.setNativeEmbeddedPortalKeyboardMode(true),
    bars.restoreNativeViewportLayout(),
  ]);
  expect(answers.map(({ status }) => status)).toEqual(["rejected", "fulfilled", "fulfilled"]);
  // Restoring sends the portal mode a second time, true because its owner is still there, and then
  // the bars. A bar request has no `active`, hence undefined.
  expect(calls.map(({ method, options }) => [method, Reflect.get(Object(options), "active")])).toEqual([
    ["setStoreSettingsViewportMode", true],
    ["setEmbeddedPortalKeyboardMode", true],
    ["setEmbeddedPortalKeyboardMode", true],
    ["setSystemBars", undefined],
  ]);
});

test("a browser has no such bars", async () => {
  // No shell is opened before this import, so each call has to answer false.
  const bars = await import("./systemBars");
  const answers = [
    bars.setNativeSystemBars({ darkMode: true }),
    bars.setNativeModalStatusBarTransparent(true),
    bars.setNativeStoreSettingsViewportMode(true),
    bars.restoreNativeViewportLayout(),
  ];
  expect(await Promise.all(answers)).toEqual([false, false, false, false]);
});
