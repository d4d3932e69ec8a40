// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import {
  readPremiumBuilderExperienceMode,
  readPremiumBuilderTrayCollapsed,
  writePremiumBuilderExperienceMode,
  writePremiumBuilderTrayCollapsed,
} from "./builderPreferences";

afterEach(() => {
  // The stubs must go first: after the second test `localStorage` is undefined, and `clear` would
  // throw before the real storage is back.
  vi.unstubAllGlobals();
  localStorage.clear();
});

test("the device remembers how its owner likes to design, and takes anything else for the simple way", () => {
  expect(readPremiumBuilderExperienceMode()).toBe("simple");
  writePremiumBuilderExperienceMode("pro");
  writePremiumBuilderTrayCollapsed(true);
  expect(localStorage.getItem("quorvi:premium-builder:experience-mode")).toBe("pro");
  expect(localStorage.getItem("quorvi:premium-builder:tray-collapsed")).toBe("1");
  expect(readPremiumBuilderTrayCollapsed()).toBe(true);
  // Only the exact "pro" counts, so this write also replaces the "pro" stored above.
  writePremiumBuilderExperienceMode("PRO");
  expect(readPremiumBuilderExperienceMode()).toBe("simple");
});

test("a browser without storage starts in the simple way, with the blocks in sight", () => {
  // With no storage at all, the write below must not throw, and the mode read afterwards shows
  // that "pro" was not kept.
  vi.stubGlobal("localStorage", undefined);
  writePremiumBuilderExperienceMode("pro");
  expect(readPremiumBuilderExperienceMode()).toBe("simple");
  expect(readPremiumBuilderTrayCollapsed()).toBe(false);
});
