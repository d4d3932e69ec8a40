import { act } from "react";
import { expect, test } from "vitest";
import { formatMoney, getCurrencySettings, roundMoney, saveCurrencySettings } from "../../core/rules/money";
import { readStoreCurrency } from "../../core/rules/storeCurrency";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { useStoreCurrency } from "./storeCurrency";

const show = prepareTestPage();

function Currency() {
  useStoreCurrency();
  return null;
}

test("amounts follow the open store's currency", () => {
  const dollars = { currencyCode: " usd ", currencySymbol: "US$", currencyDecimalsEnabled: true };
  const places = { currencyDecimalPlaces: 9, currencyDecimalSeparator: "dot" };
  useCollections.setState({ stores: [{ id: "faro", ...dollars, ...places }, { id: "norte" }] });
  useSession.setState({ activeStoreId: "faro" });
  show(<Currency />);
  expect(getCurrencySettings()).toMatchObject({ currencyCode: "USD", decimalPlaces: 6 });
  expect(formatMoney(1.5)).toBe("US$\u00a01.500000");
  act(() => useSession.setState({ activeStoreId: "norte" }));
  expect(getCurrencySettings()).toMatchObject({ currencyCode: "COP", decimalPlaces: 0 });
  expect(formatMoney(1_500)).toBe("$\u00a01.500");
});

test("a store that sells in cents goes on doing so while another window has one without them open", () => {
  const cents = { currencyDecimalsEnabled: true, currencyDecimalPlaces: 2 };
  useCollections.setState({ stores: [{ id: "faro", ...cents }] });
  useSession.setState({ activeStoreId: "faro" });
  show(<Currency />);
  // Both windows write to the same storage.
  saveCurrencySettings(readStoreCurrency({ id: "norte" }));
  expect(roundMoney(12.5)).toBe(12.5);
});
