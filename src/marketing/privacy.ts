/*
 * Builds the privacy policy as one HTML string when the module loads. The support address is
 * escaped first, then used in the texts of the sections, which `renderSection` turns into numbered
 * parts of the exported page. The constants depend on each other in that order, and each has to be
 * declared before the one that reads it. The result is plain markup without listeners: its links
 * are ordinary addresses and `mailto:` links that work without further code.
 */
import { supportEmail } from "../core/settings/deploymentSettings";
import { brandMark } from "./brandMark";
import { icon } from "./icons";
import { escapeLandingText } from "./landingMarkup";

/**
 * The address comes from the settings and is used both as text and inside quoted attributes.
 * `escapeLandingText` also replaces quotes, so one escaped value serves for both places.
 */
const address = escapeLandingText(supportEmail);
const mailLink = `<a href="mailto:${address}">${address}</a>`;

interface Section {
  /**
   * Without a number, since `renderSection` adds it.
   */
  title: string;
  /**
   * Complete markup, inserted as it is. Values that aren't constants have to be escaped before
   * they get here, as `address` is.
   */
  text: string;
  /**
   * Becomes the `id` of the section, so that an address with this hash opens there. It has to be
   * unique on the page.
   */
  anchor?: string;
}

/**
 * The order decides the numbers in the headings. The section about deleting the account is the
 * seventh entry and is shown as "7. Eliminar la cuenta y sus datos"; an entry added before it
 * makes it number 8, while its anchor stays the same. Links should therefore use an anchor and not
 * a number. The texts tell people which data, permissions and providers are involved, so a change
 * to those in the application concerns this list too.
 */
const SECTIONS: Section[] = [
  {
    title: "Quién es responsable",
    text: `<p>Quorvi es una plataforma para administrar negocios, inventario, ventas, clientes, finanzas, pedidos y catálogos. Si tienes preguntas sobre privacidad, escríbenos a ${mailLink}.</p>`,
  },
  {
    title: "Datos que tratamos",
    text: `<p>Según las funciones que uses, tratamos estos datos:</p>
    <ul>
      <li><b>Cuenta e ingreso:</b> nombre, correo electrónico, foto de perfil e identificador de Google.</li>
      <li><b>Negocio y operación:</b> productos, existencias, ventas, clientes, proveedores, pedidos, finanzas, fiados y perfiles del equipo.</li>
      <li><b>Contenido que agregas:</b> fotos de productos, documentos, recibos, archivos y mensajes internos.</li>
      <li><b>Datos técnicos necesarios:</b> versión de la aplicación, configuración local, estado de la conexión, dispositivo para notificaciones y diagnósticos técnicos limitados.</li>
      <li><b>Permisos, uno por uno:</b> cámara para escanear, micrófono para notas de voz, fotos o archivos para adjuntar y notificaciones para avisos de la operación.</li>
    </ul>`,
  },
  {
    title: "Para qué los usamos",
    text: `<p>Para prestar y mejorar las funciones que pides: ingresar, administrar el negocio, sincronizar lo que autorizas, publicar catálogos y recibir pedidos, trabajar en equipo, darte soporte, prevenir abusos y cuidar la seguridad. No vendemos datos personales ni los usamos para publicidad de terceros basada en tu comportamiento.</p>`,
  },
  {
    title: "Servicios que intervienen",
    text: `<p>Trabajamos con proveedores técnicos, según las herramientas que actives: Google Firebase y Google Sign-In para el ingreso, la base de datos, el almacenamiento, las funciones y las notificaciones; Mercado Pago para los pagos que inicies; y empresas de envío y mercados en línea cuando conectas esas integraciones. Compartimos datos solo en la medida en que lo necesita la función, una obligación legal o tu instrucción.</p>`,
  },
  {
    title: "Pagos y datos financieros",
    text: `<p>Los pagos que configuras con terceros los procesan esos proveedores. No guardamos números completos de tarjeta ni credenciales de pago de tus clientes. Conservamos solo la información operativa necesaria para mostrar, conciliar o soportar una transacción.</p>`,
  },
  {
    title: "Conservación y seguridad",
    text: `<p>Conservamos los datos mientras la cuenta o el negocio estén activos y durante el tiempo razonablemente necesario para el servicio, los incidentes, las obligaciones legales o los reclamos. Con las funciones locales, hay datos que pueden quedarse en tu dispositivo; los controles de Quorvi permiten borrarlos.</p>
    <p>Aplicamos medidas técnicas y organizativas razonables: cifrado en tránsito, controles de acceso y reglas de seguridad. Ningún sistema conectado puede prometer seguridad absoluta.</p>`,
  },
  {
    title: "Eliminar la cuenta y sus datos",
    anchor: "eliminar-cuenta",
    text: `<div class="deletion">
      ${icon("trash", 22)}
      <div>
        <p><b>Puedes pedir la eliminación de tu cuenta sin volver a instalar la aplicación.</b></p>
        <p>Escríbenos desde el correo de la cuenta y pide eliminarla. Te confirmaremos el proceso y te diremos si debemos conservar alguna información por un tiempo: por una obligación legal, para prevenir fraudes o como respaldo de una operación.</p>
        <a class="button button--primary" href="mailto:${address}?subject=Solicitud%20de%20eliminaci%C3%B3n%20de%20cuenta%20Quorvi">${icon("mail", 18)}Solicitar eliminación${icon("arrowRight", 18)}</a>
      </div>
    </div>
    <p>También puedes iniciar el proceso en la aplicación, en las opciones de administración de la cuenta.</p>`,
  },
  {
    title: "Tus opciones",
    text: `<p>Puedes revisar, actualizar o eliminar la información del negocio según tus permisos. Los permisos del dispositivo se retiran en los ajustes del sistema operativo; algunas funciones dejan de operar hasta que los autorices de nuevo.</p>`,
  },
  {
    title: "Menores de edad",
    text: `<p>Quorvi es para personas de 13 años o más que manejan un negocio o hacen parte de un equipo autorizado. No está diseñada para recopilar datos de niños menores de 13 años.</p>`,
  },
  {
    title: "Cambios a esta política",
    text: `<p>Esta política puede cambiar con las funciones, los proveedores o los requisitos legales. La versión vigente se publica en esta misma dirección, con su fecha.</p>`,
  },
];

/**
 * `map` passes the index as the second argument, and it starts at 0, hence the 1 that is added. A
 * section without an anchor gets no `id` attribute at all, because several empty ones would be
 * invalid.
 */
const renderSection = ({ title, text, anchor }: Section, position: number) =>
  `<section${anchor ? ` id="${anchor}"` : ""}><h2>${position + 1}. ${title}</h2>${text}</section>`;

/**
 * The date of the last update is fixed text and doesn't follow changes to the sections, so it has
 * to be edited together with them. The sections are joined with an empty string to keep commas out
 * of the page.
 */
export default `
<main class="quorvi-privacy">
  <header class="page-header">
    <a class="brand" href="/" aria-label="Quorvi, inicio">${brandMark}<span>Quorvi</span></a>
    <a class="quiet-link" href="/">${icon("arrowLeft", 18)}Volver al inicio</a>
  </header>
  <article>
    <p class="eyebrow">Transparencia primero</p>
    <h1>Política de privacidad de Quorvi</h1>
    <p class="date">Última actualización: 29 de julio de 2026</p>
    <p class="notice">${icon("shieldCheck", 22)}<span>Esta política explica cómo tratamos los datos que necesitan las funciones de administración de tu negocio.</span></p>
    ${SECTIONS.map(renderSection).join("")}
    <p class="contact"><b>¿Tienes una pregunta de privacidad?</b><a href="mailto:${address}">${address}${icon("arrowRight", 18)}</a></p>
    <a class="quiet-link" href="/licencias.html">Licencias de los programas que usa Quorvi</a>
  </article>
</main>`;
