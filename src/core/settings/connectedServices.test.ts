import { expect, test, vi } from "vitest";

test.each([
  { settings: { VITE_FIREBASE_PROJECT_ID: "shop" }, isPlayed: false },
  {
    settings: { VITE_FIREBASE_PROJECT_ID: "shop", VITE_LOCAL_BACKEND_URL: "http://127.0.0.1:4400" },
    isPlayed: true,
  },
])("with $settings stores can try a gateway that nobody has connected: $isPlayed", async ({ settings, isPlayed }) => {
  vi.resetModules();
  for (const [name, value] of Object.entries(settings)) vi.stubEnv(name, value);
  const { connectedServices, isServiceConnected } = await import("./connectedServices");
  const named: readonly string[] = connectedServices;
  expect(isServiceConnected("gateways")).toBe(isPlayed || named.includes("gateways"));
  vi.unstubAllEnvs();
});
