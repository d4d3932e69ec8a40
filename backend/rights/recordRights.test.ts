import { expect, test } from "vitest";
import { encodeFields } from "../firestore/values";
import { listNeededRights } from "./recordRights";

test.each([
  { money: "pesos", store: {}, rights: 2 },
  { money: "euros", store: { currencyDecimalsEnabled: true, currencyDecimalPlaces: 2 }, rights: 1 },
])("in $money, credit of which 40 cents are owed is voided by who has $rights right(s)", ({ store, rights }) => {
  const credit = { storeId: "s1", status: "active", total: 9.4, paidAmount: 9 };
  const read = (collection: string) =>
    collection === "stores" ? { fields: encodeFields(store), createTime: "", updateTime: "" } : undefined;
  const place = { id: "c1", isDirect: true, read };
  const voided = encodeFields({ ...credit, status: "canceled" });
  expect(listNeededRights("layaways", encodeFields(credit), voided, place)).toHaveLength(rights);
});
