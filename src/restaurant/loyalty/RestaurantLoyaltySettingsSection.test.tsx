/*
 * Drives the loyalty settings through a small hub that keeps the restaurant in React state, so
 * each patch comes back to the section as new props. The test switches the programme on, changes
 * one rule, reads the example sentence, and switches it off again. What the section last handed
 * over is read from a variable outside React.
 */
import { useState } from "react";
import { expect, test } from "vitest";
import { click, find, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import type { RestaurantHub } from "../settings/hub/restaurantHub";
import { RestaurantLoyaltySettingsSection } from "./RestaurantLoyaltySettingsSection";

const show = prepareTestPage();
/**
 * Refreshed on each render of Section, and undefined until the first patch arrives.
 */
let stored: Record<string, unknown>;

function Section() {
  const [restaurant, setRestaurant] = useState<object>({});
  stored = (restaurant as { loyalty: Record<string, unknown> }).loyalty;
  const updateRestaurant = (patch: object) => setRestaurant((before) => ({ ...before, ...patch }));
  return <RestaurantLoyaltySettingsSection hub={{ restaurant, updateRestaurant } as unknown as RestaurantHub} />;
}

test("the rules of the points count as they are typed, and stay while nobody collects any", () => {
  show(<Section />);
  const readExample = () => find("strong").textContent;
  const findSwitch = () => find<HTMLInputElement>('input[type="checkbox"]');
  expect(find<HTMLFieldSetElement>("fieldset").disabled).toBe(true);
  click(findSwitch());
  expect(readExample()).toBe("50 puntos");
  const unit = [...document.querySelectorAll("label")]
    .find(({ textContent }) => textContent?.startsWith("Por cada compra de"))
    ?.querySelector("input");
  if (!unit) throw new Error("No field says for how much somebody gets points.");
  unit.select();
  insert(unit, "30000");
  // 50,000 holds one whole 30,000, and the remaining 20,000 earns nothing.
  expect(readExample()).toBe("1 puntos");
  click(findSwitch());
  // Nobody typed the 1 or the 10: the defaults are stored along with the first change.
  expect(stored).toMatchObject({ enabled: false, earnPoints: 1, earnSpendUnit: 30_000, pointValue: 10 });
});
