/*
 * Checks request delivery before, during and after a screen listens.
 */
import { expect, test, vi } from "vitest";
import { adminPanelRequest, answerScreenRequests, requestScreen } from "./screenRequests";

test("a screen opens what was asked for before it was there, and what is asked for later, each once", () => {
  const open = vi.fn();
  requestScreen(adminPanelRequest, "marketplaces");
  const stop = answerScreenRequests(adminPanelRequest, open);
  requestScreen(adminPanelRequest, "authHistory");
  // Not among the accepted panels, so it is removed from storage unopened.
  requestScreen(adminPanelRequest, "elsewhere");
  stop();
  // Stays stored, since no listener is left to take it.
  requestScreen(adminPanelRequest, "authorizations");
  expect(open.mock.calls).toEqual([["marketplaces"], ["authHistory"]]);
});
