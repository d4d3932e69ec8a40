import { expect, test, vi } from "vitest";
import { isFeatureOn } from "./featureFlags";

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
