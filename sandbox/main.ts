import { serveSandbox } from './server';

const { port } = await serveSandbox(Number(process.env.PORT ?? 5173));
console.log(`http://localhost:${port}`);
