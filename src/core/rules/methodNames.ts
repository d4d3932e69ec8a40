/** Names of payment methods, as they stand on the screen and in every record. */
export const MIXED_PAYMENT_METHOD = "Mixto";
export const CASH_ON_DELIVERY_METHOD = "Contra entrega";
export const STORE_CREDIT_METHOD = "Fiado";

/** The methods by which money arrives at once. A mixed payment consists of them. */
export const splitPaymentMethods = ["Efectivo", "Transferencia", "Tarjeta"] as const;
export type SplitPaymentMethod = (typeof splitPaymentMethods)[number];
