import { expect, test } from "vitest";
import CustomOrderStatusEditor from "./CustomOrderStatusEditor";
import { prepareSettingsPage } from "./testing/settingsPage";

const page = prepareSettingsPage(CustomOrderStatusEditor);

test.each([true, false])("whoever prepares the states reads if nobody can use them: %s", (customOrdersEnabled) => {
  page.open({ customOrdersEnabled });
  expect(document.body.textContent?.includes("actívalos en Modulos.")).toBe(!customOrdersEnabled);
});
