import { startEmbedDemo } from './server';

const client = process.env['HALVIO_URL'] ?? 'http://localhost:7400';
const { port } = await startEmbedDemo(Number(process.env['PORT'] ?? 7410), () => client);
console.log(`A page that embeds ${client}:`);
console.log(`  http://localhost:${port}`);
console.log(`  http://127.0.0.1:${port}  (another site for browsers)`);
