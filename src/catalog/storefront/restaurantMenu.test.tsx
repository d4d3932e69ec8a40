/*
 * Drives useRestaurantMenu on a rendered page with a mocked cloud, and reads its state from the
 * text of a small component. The one test leads the hook through a lost question, a retry when the
 * network returns, a republished catalog, a retry by timer and the end of a pause. The default
 * answer of the mock is a rejection until the last step, and each answer set for one call is spent
 * by the next question, so the order of the steps matters.
 */
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { restaurantPilotVersion } from "../../core/rules/restaurantMode";
import { restaurantCapabilityVersion } from "../../restaurant/guest/menuContext";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { type StorefrontCatalog, toStorefrontCatalog } from "../snapshot/storefrontCatalog";
import { useRestaurantMenu } from "./restaurantMenu";

const cloud = vi.hoisted(() => ({
  restaurantRuntimeCapabilities: vi.fn(),
  restaurantGeoRuntimeCapabilities: vi.fn(async () => ({})),
}));
vi.mock("../../core/backend/buyersClient", () => ({ buyersClient: cloud }));
const show = prepareTestPage();

/**
 * Undefined, the state before an answer, has its own text. A null menu would read "Solo ver", just
 * like a menu without ordering.
 */
function Menu({ catalog }: { catalog: StorefrontCatalog }) {
  const menu = useRestaurantMenu(catalog, true);
  return menu === undefined ? "Consultando" : menu?.orderingEnabled ? "Pedir" : "Solo ver";
}

test("a lost question takes ordering away from nobody, and is asked again, as it is while the restaurant pauses", async () => {
  // Promises and dates stay real, while the waits of 10 and 45 seconds pass as soon as the clock
  // is moved.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval"] });
  onTestFinished(() => void vi.useRealTimers());
  const answer = {
    verified: true,
    capabilityVersion: restaurantCapabilityVersion,
    pilotVersion: restaurantPilotVersion,
    transactionalOrdering: true,
  };
  const lost = Object.assign(new Error(), { code: "functions/unavailable" });
  const ask = cloud.restaurantRuntimeCapabilities.mockRejectedValue(lost);
  const restaurant = { enabled: true, deliveryOrderingEnabled: true };
  const store = { name: "El Fogón", businessType: "restaurant" };
  const publish = () => toStorefrontCatalog({ catalogId: "el-fogon", store, settings: { restaurant } } as never);
  const waitFor = (text: string) =>
    vi.waitFor(async () => {
      await act(async () => {});
      expect(document.body.textContent).toBe(text);
    });

  show(<Menu catalog={publish()} />);
  // "Consultando" stands there before the first answer too, so the question must have failed
  // before the text proves anything.
  await vi.waitFor(() => expect(ask.mock.settledResults[0]?.type).toBe("rejected"));
  await waitFor("Consultando");
  ask.mockResolvedValueOnce(answer);
  window.dispatchEvent(new Event("online"));
  await waitFor("Pedir");

  // The restaurant publishes its menu anew while somebody is choosing.
  const { length } = ask.mock.results;
  // The effect that asks depends on the catalog object, so a new one with the same content asks
  // again.
  show(<Menu catalog={publish()} />);
  // The number of earlier calls is the index of the next: after two calls, 0 and 1 are taken and 2
  // is the new question.
  await vi.waitFor(() => expect(ask.mock.settledResults[length]?.type).toBe("rejected"));
  await waitFor("Pedir");
  ask.mockResolvedValueOnce({ ...answer, onlineOrdering: { status: "paused" } });
  // The failed question left a timer of 10 seconds. Each attempt moves the clock that far, so it
  // does not matter if the first one comes before the timer is set.
  await vi.waitFor(() => {
    vi.advanceTimersByTime(10_000);
    return waitFor("Solo ver");
  });

  // The pause ends while guests are looking at the menu.
  ask.mockResolvedValue(answer);
  // The check for the end of the pause runs at this interval. Its success makes the hook ask for
  // the menu again, which the lasting answer above serves too.
  vi.advanceTimersByTime(45_000);
  await waitFor("Pedir");
});
