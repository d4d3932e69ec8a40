/*
 * Checks how loosely written flag values are read: a build setting that counts as on unless it
 * says otherwise, and flags of the hosting page that count as off unless switched on.
 */
import { expect, test, vi } from "vitest";
import { isFeatureOn } from "./featureFlags";

test.each([
  { value: undefined, isOn: true },
  { value: "  ", isOn: true },
  { value: " Enabled ", isOn: true },
  { value: "0", isOn: false },
])("a site built with '$value' sends products to Google: $isOn", async ({ value, isOn }) => {
  // The flag is worked out once, while its module loads, so the value must be stubbed and the
  // module cache emptied before the import.
  vi.stubEnv("QUORVI_GOOGLE_MERCHANT_FEED_ENABLED", value);
  vi.resetModules();
  expect((await import("./featureFlags")).isGoogleMerchantFeedEnabled).toBe(isOn);
  vi.unstubAllEnvs();
});

test.each([
  { value: true, isOn: true },
  { value: " Active ", isOn: true },
  { value: 1, isOn: true },
  { value: "no", isOn: false },
  { value: undefined, isOn: false },
])("the hosting page's $value switches a feature on: $isOn", ({ value, isOn }) => {
  vi.stubGlobal("window", { __QUORVI_FEATURE_FLAGS__: { channel: value } });
  expect([isFeatureOn("channel"), isFeatureOn("other")]).toEqual([isOn, false]);
  vi.unstubAllGlobals();
});
