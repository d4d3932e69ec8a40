/** Others whom Quorvi asks for what it can't do by itself, as people know them. */
const serviceNames = {
  carriers: "99Envios",
  connectors: "este proveedor de envíos",
  gateways: "las pasarelas de pago",
  maps: "el servicio de mapas",
  marketplace: "Mercado Libre",
  photoReader: "el lector de fotos",
  whatsapp: "WhatsApp",
};

export type OutsideService = keyof typeof serviceNames;

export const describeMissingService = (service: OutsideService) =>
  `Quorvi todavía no está conectado con ${serviceNames[service]}.`;
