/*
 * Turns a fixed list of people into customer records for one store. The ids come from the position
 * in the list, and the caller's stamp supplies the store and the creation time.
 */
import type { CustomerRecord } from "../../src/customers/customerRecord";

/** Customers with phone numbers that belong to nobody: no operator gives out numbers that begin with 309. */
const people = [
  {
    name: "Marta Rincón",
    phone: "3094417720",
    document: "52418830",
    address: "Calle 44 # 14-32",
    neighborhood: "Palermo",
  },
  {
    name: "Jairo Bernal",
    phone: "3092086514",
    document: "79320154",
    address: "Carrera 15 # 46-08",
    neighborhood: "Palermo",
  },
  { name: "Luz Dary Mora", phone: "3097751036", document: "0", address: "Calle 47 # 13-55", neighborhood: "Marly" },
  {
    name: "Andrés Quiroga",
    phone: "3093360478",
    document: "1019044872",
    address: "Carrera 13 # 45-71",
    neighborhood: "Marly",
  },
  {
    name: "Cafetería El Parque",
    phone: "3096628140",
    document: "901552308",
    address: "Calle 42 # 16-19",
    neighborhood: "Teusaquillo",
  },
  { name: "Sofía Cárdenas", phone: "3091179253", document: "0", address: "", neighborhood: "" },
];

export function createSampleCustomers(stamp: { storeId: string; createdAt: string }): CustomerRecord[] {
  // An empty address leaves city and department empty too, since "" && "Bogotá" gives "". The ids
  // run from cliente-1, so a person put in the middle shifts the ids after it; new ones belong at
  // the end.
  return people.map((person, index) => ({
    id: `cliente-${index + 1}`,
    ...person,
    email: "",
    city: person.address && "Bogotá",
    department: person.address && "Bogotá D.C.",
    ...stamp,
    updatedAt: stamp.createdAt,
  }));
}
