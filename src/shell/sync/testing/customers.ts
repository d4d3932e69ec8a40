import type { CustomerRecord } from "../../../customers/customerRecord";

/** The store's customers, as all its devices know them. */

export const ana: CustomerRecord = { id: "ana", name: "Ana Ruiz", phone: "3001234567" };

/** Has all that a carrier asks for. */
export const eva: CustomerRecord = {
  id: "eva",
  name: "Eva Ruiz",
  phone: "3091234567",
  email: "eva@quorvi.test",
  document: "52418830",
  address: "Calle 9 # 3-21",
  city: "CALI",
  department: "VALLE DEL CAUCA",
  cityCode: "76001000",
};
