/*
 * Draws the receipt of a chosen example order as an image and copies it on request. Showing and
 * copying both go through draw, which builds the receipt section and renders it to a payload. For
 * display, the payload becomes an object URL that the component owns and has to release. Copying
 * draws the picture again from the name on display and adds the receipt as text lines.
 */
import { useState } from "react";
import type { Fields } from "../src/core/rules/cloudValues";
import { buildOrderReceiptSection } from "../src/sales/receipts/orderReceipt";
import { copyReceiptImage } from "../src/sales/receipts/picture/copyReceiptImage";
import { renderReceiptImagePayload } from "../src/sales/receipts/picture/receiptImage";
import { buildReceiptTextLines } from "../src/sales/receipts/receiptText";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { getPayloadBlob, type ImagePayload } from "../src/ui/images/imagePayload";
import { Section } from "./Section";

const coffee = { id: "cafe", name: "Café de origen", variantName: "Molido", price: 27_900, quantity: 2 };
/**
 * Priced by weight: 0.75 kg × 22,900 = 17,175, which is the price of the line.
 */
const cheese = {
  id: "queso",
  name: "Queso campesino",
  price: 17_175,
  quantity: 1,
  weightPricingEnabled: true,
  weightPricingUnit: "kg",
  weightQuantity: 0.75,
  weightUnitPrice: 22_900,
};
/**
 * The price already has the discount taken off: 100,000 - 2,000 = 98,000, and twelve of them cost
 * 1,176,000.
 */
const breakfast = {
  id: "desayuno",
  name: "Desayuno sorpresa con globos, flores, fruta de temporada y una tarjeta escrita a mano",
  price: 98_000,
  quantity: 12,
  originalUnitPrice: 100_000,
  unitDiscountAmount: 2_000,
};
const STORE_NAME = "Tienda Doña Marta";
const LOGO = "/pwa-icon-192-v10.png";

/**
 * The full order adds up, so change its amounts together: 17,175 + 1,176,000 + 55,800 = 1,248,975,
 * less 93,673 discount, plus 5,000 extra, 18,500 shipping and 26,330 surcharge, is 1,205,132. Its
 * two payments give the same sum. In the order with a down payment, 400,000 + 776,000 = 1,176,000.
 * The order of thirty lines has no total of its own.
 */
const ORDERS: Record<string, { order: Fields; logo?: string }> = {
  "Pedido corto": {
    order: {
      orderNumber: "10482",
      customerName: "Ana Ruiz",
      items: [coffee],
      paymentMethod: "Efectivo",
      total: 55_800,
    },
  },
  "Pedido con todo": {
    logo: LOGO,
    order: {
      orderNumber: "V-20260314-0182",
      items: [cheese, breakfast, coffee],
      subtotal: 1_248_975,
      total: 1_205_132,
      customerName: "María Fernanda Rodríguez de los Ángeles Montoya y familia",
      paymentMethod: "Mixto",
      paymentBreakdown: [
        { method: "Efectivo", amount: 600_000 },
        { method: "Tarjeta", amount: 605_132 },
      ],
      discountPercent: 7.5,
      discountAmount: 93_673,
      extraProfitAmount: 5_000,
      shipping: { amount: 18_500, carrierName: "Coordinadora Mercantil" },
      cardSurchargePercent: 4.5,
      cardSurchargeAmount: 26_330,
    },
  },
  "Pedido con abono": {
    logo: LOGO,
    order: {
      orderNumber: "10483",
      customerName: "Ana Ruiz",
      items: [breakfast],
      total: 1_176_000,
      paymentMethod: "Transferencia",
      paymentStatus: "partial",
      customOrder: { enabled: true },
      madeToOrderDownPayment: { enabled: true, amount: 400_000, remainingAmount: 776_000 },
    },
  },
  "Pedido anulado": {
    order: { orderNumber: "10484", status: "canceled", items: [coffee], paymentMethod: "Tarjeta", total: 55_800 },
  },
  "Pedido de treinta líneas": {
    order: {
      orderNumber: "10485",
      customerName: "Restaurante El Fogón",
      paymentMethod: "Contra entrega",
      items: Array.from({ length: 30 }, (_, index) => ({ ...coffee, name: `Café de la finca ${index + 1}` })),
    },
  },
};

/** The receipt that the customer of an order gets in a chat. */
export function OrderReceipts() {
  // Object URL of the picture on display. The browser keeps the image data behind it until the URL
  // is revoked or the page goes away.
  const [picture, setPicture] = useState("");
  const [shown, setShown] = useState("");
  const [notice, setNotice] = useState("");

  const draw = (name: string): Promise<ImagePayload> => {
    // An unknown name gives an empty order instead of an error, and an order without a logo gives
    // an empty text.
    const { order, logo: storeLogo = "" } = ORDERS[name] ?? { order: {} };
    // Made absolute against the page's address; an empty logo skips this step and stays empty.
    const logo = storeLogo && new URL(storeLogo, location.href).href;
    // The date stands before the spread, so it is only a default that an order with its own date
    // would override.
    return renderReceiptImagePayload({
      sections: [buildOrderReceiptSection({ date: "2026-03-14T15:20:00.000Z", ...order })],
      storeName: STORE_NAME,
      storeLogo: logo,
    });
  };
  // The new picture is drawn before anything else changes, so the old one stays visible meanwhile
  // and also remains if drawing fails.
  const show = async (name: string) => {
    const payload = await draw(name);
    // Frees the previous picture, which is about to be replaced. Copying is not affected, because
    // it does not use this URL.
    URL.revokeObjectURL(picture);
    setPicture(URL.createObjectURL(getPayloadBlob(payload)));
    setShown(name);
  };
  const copy = async () => {
    const textLines = buildReceiptTextLines(buildOrderReceiptSection(ORDERS[shown]?.order ?? {}), STORE_NAME);
    // The image is passed as a promise that is not awaited here, so copyReceiptImage is called
    // directly within the click. If the copy is rejected, the error becomes text and appears as
    // the notice, just like a normal result.
    setNotice(await copyReceiptImage({ image: draw(shown), filename: "pedido.png", textLines }).catch(String));
  };
  return (
    <Section title="Comprobante de un pedido">
      <div className="flex flex-wrap gap-2">
        {Object.keys(ORDERS).map((name) => (
          <QuorviSecondaryButton key={name} onClick={() => show(name)}>
            {name}
          </QuorviSecondaryButton>
        ))}
      </div>
      {picture && (
        <>
          <img src={picture} alt={shown} className="mt-4 w-full max-w-md" />
          <QuorviPrimaryButton onClick={copy}>Copiar comprobante</QuorviPrimaryButton>
          <output className="text-muted">{notice}</output>
        </>
      )}
    </Section>
  );
}
