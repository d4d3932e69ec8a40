/*
 * Builds the page policy with settings of its own and asks it about single addresses. `allows`
 * picks one directive out of the policy's text and compares its sources with the address.
 */
import { expect, test, vi } from "vitest";

// Both settings must stand before the import below, because the module lists its guests while it
// loads.
vi.stubEnv("VITE_APP_CHECK_SITE_KEY", "key");
vi.stubEnv("VITE_EPAYCO_SCRIPT_URL", "https://checkout.epayco.test/checkout.js");
const { writePagePolicy } = await import("./pagePolicy");

/** Checks an address like a browser does: a source can be a whole address or a folder. */
function allows(directive: string, address: string): boolean {
  const [, ...sources] =
    writePagePolicy([])
      .split("; ")
      .find((entry) => entry.startsWith(`${directive} `))
      ?.split(" ") ?? [];
  const { origin, pathname } = new URL(address);
  return sources.some((source) =>
    source.endsWith("/") ? (origin + pathname).startsWith(source) : [origin, origin + pathname].includes(source),
  );
}

test.each([
  {
    what: "App Check's script",
    right: "script-src",
    at: "https://www.google.com/recaptcha/enterprise.js?render=explicit",
  },
  {
    what: "what that script loads",
    right: "script-src",
    at: "https://www.gstatic.com/recaptcha/releases/x/recaptcha__es.js",
  },
  { what: "its frame", right: "frame-src", at: "https://www.google.com/recaptcha/enterprise/anchor?k=key" },
  { what: "a gateway's form", right: "form-action", at: "https://checkout.epayco.test/pay" },
])("the policy allows $what", ({ right, at }) => {
  expect(allows(right, at)).toBe(true);
});

test("no framework that runs what stands in the markup comes along with App Check", () => {
  expect(allows("script-src", "https://www.google.com/recaptcha/about/js/main.min.js")).toBe(false);
});
