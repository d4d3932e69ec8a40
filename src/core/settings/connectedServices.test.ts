import { expect, test, vi } from "vitest";

test.each([
  { settings: { VITE_FIREBASE_PROJECT_ID: "shop" }, isConnected: false },
  {
    settings: { VITE_FIREBASE_PROJECT_ID: "shop", VITE_LOCAL_BACKEND_URL: "http://127.0.0.1:4400" },
    isConnected: true,
  },
])("with $settings stores can connect a gateway: $isConnected", async ({ settings, isConnected }) => {
  vi.resetModules();
  for (const [name, value] of Object.entries(settings)) vi.stubEnv(name, value);
  const { isServiceConnected } = await import("./connectedServices");
  expect(isServiceConnected("gateways")).toBe(isConnected);
  vi.unstubAllEnvs();
});
