/** A gateway through which a store can receive its buyers' money. */
export interface CatalogPaymentProvider {
  id: GatewayId;
  label: string;
  description: string;
  restaurantDescription?: string;
  /** What the store should know before it adds a surcharge for this gateway. */
  compatibilityNote: string;
  /**
   * The values that the store copies from its account at the gateway. Empty if it authorizes the connection on the
   * gateway's own page.
   */
  credentialFields: readonly { key: string; label: string }[];
}

export type GatewayId = "mercadopago" | "wompi" | "epayco" | "bold";

/** The gateways, in the order in which they are shown. */
export const catalogPaymentProviders: readonly CatalogPaymentProvider[] = [
  {
    id: "mercadopago",
    label: "Mercado Pago",
    description: "Checkout Pro conectado por OAuth.",
    compatibilityNote: "Ajuste documentado por el proveedor.",
    credentialFields: [],
  },
  {
    id: "wompi",
    label: "Wompi",
    description: "Llaves publica, privada, integridad y eventos.",
    compatibilityNote: "Compatibilidad tecnica; verifica las condiciones de tu comercio.",
    credentialFields: [
      { key: "publicKey", label: "Llave publica" },
      { key: "privateKey", label: "Llave privada" },
      { key: "integritySecret", label: "Secreto de integridad" },
      { key: "eventSecret", label: "Secreto de eventos" },
    ],
  },
  {
    id: "epayco",
    label: "ePayco",
    description: "Smart Checkout con confirmacion firmada.",
    compatibilityNote: "Compatibilidad tecnica; verifica las condiciones de tu comercio.",
    credentialFields: [
      { key: "publicKey", label: "PUBLIC_KEY" },
      { key: "privateKey", label: "PRIVATE_KEY" },
      { key: "customerId", label: "P_CUST_ID_CLIENTE" },
      { key: "pKey", label: "P_KEY" },
    ],
  },
  {
    id: "bold",
    label: "Bold",
    description:
      "Credenciales preparadas; venta automatica bloqueada hasta disponer de confirmacion servidor a servidor.",
    restaurantDescription:
      "Credenciales preparadas; el cobro automático permanece bloqueado hasta disponer de confirmación servidor a servidor.",
    compatibilityNote: "Los ajustes y cobros automaticos permanecen bloqueados.",
    credentialFields: [
      { key: "identityKey", label: "Llave de identidad" },
      { key: "secretKey", label: "Llave secreta" },
    ],
  },
];

export function findPaymentProvider(id: string): CatalogPaymentProvider | undefined {
  return catalogPaymentProviders.find((provider) => provider.id === id);
}

/** Returns false for Bold. It doesn't report its payments to the cloud, so nothing can be charged automatically. */
export const takesSurcharge = (id: GatewayId) => id !== "bold";

/** A store's account at a gateway. */
export interface CatalogPaymentConnection {
  id: string;
  provider: GatewayId;
  /** The account is only linked while this is "connected". */
  status: string;
  /** True when buyers can choose this gateway. */
  enabled: boolean;
  isDefault: boolean;
  displayName: string;
}
