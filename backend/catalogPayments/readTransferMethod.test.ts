import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { SecretBox } from "../secretBox";
import { maskNumber, readTransferMethod } from "./readTransferMethod";

test.each([
  { number: "91234567801", masked: "••••7801" },
  { number: "52990", masked: "••••90" },
  { number: "tienda@correo.com", masked: "ti••••@correo.com" },
  { number: "yo@correo.com", masked: "y••••@correo.com" },
  { number: "@laesquina", masked: "••••uina" },
  { number: "", masked: "" },
])("$number is shown as $masked", ({ number, masked }) => {
  expect(maskNumber(number)).toBe(masked);
});

const withKey = (key: string) => ({ secrets: new SecretBox(key), newId: randomUUID });

test("numbers that the server's key doesn't open any more can be written again", () => {
  const account = { bank: "Banco Andino", number: "91234567801", holderName: "Ana Torres", holderDocument: "52990143" };
  const kept = readTransferMethod(account, undefined, withKey("earlier"));
  const now = withKey("present");
  expect(() => readTransferMethod({ ...account, number: "" }, kept, now)).toThrow("Escríbelos otra vez.");
  expect(readTransferMethod(account, kept, now)).toMatchObject({ id: kept.id, numberMasked: "••••7801" });
});
