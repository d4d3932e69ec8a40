import { defaultCatalogPaymentSettings } from "../../src/catalog/payments/checkoutSettings";
import { keepPaymentAccounts, type PaymentAccounts } from "../catalogPayments/paymentAccounts";
import { publishCheckout } from "../catalogPayments/publishCheckout";
import { readTransferMethod } from "../catalogPayments/readTransferMethod";
import type { Draft } from "../draft";
import type { PlainDocuments } from "../plainDocuments";
import type { SecretBox } from "../secretBox";
import type { StorePlace } from "../storePlace";

interface SampleShop extends StorePlace {
  root: PlainDocuments;
  account: PlainDocuments;
}

const holder = { holderName: "Ana Torres", holderDocumentType: "CC", holderDocument: "52990143" };
const listTransferMethods = (storeId: string) => [
  { ...holder, bank: "Banco Andino", number: "91234567801", instructions: "Envía el comprobante por WhatsApp." },
  {
    ...holder,
    transferMethod: "breb",
    bank: "Banco del Río",
    transferKeyType: "alphanumeric",
    transferKey: `@${storeId.replaceAll("-", "")}`,
  },
];

/**
 * Lets buyers order at once: they can pay by transfer, or at a gateway whose page this backend has. Deliveries and
 * payments at the door need the carriers' account, which still has to be connected.
 */
export function addSamplePayments(draft: Draft, secrets: SecretBox, { root, account, ...place }: SampleShop): void {
  const credentials = { publicKey: "pub_prueba", privateKey: "prv_prueba", integritySecret: "int", eventSecret: "evt" };
  const accounts: PaymentAccounts = {
    settings: {
      ...defaultCatalogPaymentSettings,
      checkoutEnabled: true,
      transferEnabled: true,
      shipping99Enabled: true,
    },
    connections: [
      {
        id: "wompi",
        provider: "wompi",
        status: "connected",
        enabled: true,
        isDefault: true,
        environment: "sandbox",
        displayName: "Cuenta de pruebas",
        sealedCredentials: secrets.sealRecord(credentials),
      },
    ],
    transferMethods: listTransferMethods(place.storeId).map((method) =>
      readTransferMethod(method, undefined, { secrets, newId: () => draft.newId() }),
    ),
  };
  keepPaymentAccounts(draft, place, accounts);
  publishCheckout({ root, account }, place, accounts);
}
