// For sites that build their embeds themselves: `new HalvioEmbed.HalvioEmbed({ target, … })`.
export { HalvioEmbed } from './halvio-embed';
