/**
 * The voided record is no longer in the cloud. The device keeps the record and the change until somebody has read that.
 */
export const DELETED_MEANWHILE = "remote-missing";

/** Another device has handed the order over and taken its money. */
export const SOLD_MEANWHILE = "remote-order-sold";

/** The voided record is gone because the books of its year were closed. Its units came back. */
export const CLOSED_MEANWHILE = "remote-year-closed";

/** A restaurant's kitchen works with the order by now, and changes it on its own board alone. */
export const ORDER_OF_KITCHEN = "remote-order-of-kitchen";
