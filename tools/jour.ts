import { avancerHorloge } from '../demo-backend/horloge.ts';

avancerHorloge(Number(process.env.AVANCE));
