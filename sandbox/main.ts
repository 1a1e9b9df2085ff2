import { serveSandbox } from './server';
import { builtWebsite, livingWebsite } from './website';

const website = process.argv.includes('--dev') ? livingWebsite : builtWebsite;
const { port } = await serveSandbox(Number(process.env.PORT ?? 5173), website);
console.log(`\n  http://localhost:${port}\n`);
