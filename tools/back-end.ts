import { createServer } from '../demo-backend/server.ts';

const { app } = await createServer();
await app.listen({ port: Number(process.env.BACK_END_PORT), host: '127.0.0.1' });
