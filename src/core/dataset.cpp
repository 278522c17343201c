#include "core/dataset.h"

CDataAlloc2 GlobalDataBuffer;
CDataAlloc2 SystemMesBuffer;
CDataAlloc2 VisualData;
CDataAlloc2 MotionData;
CDataAlloc2 TextureData;
CDataAlloc2 WaterData;
CDataAlloc2 ActiveData0;
CDataAlloc2 ActiveData1;
CDataAlloc2* ActiveData = &ActiveData0;
CDataAlloc2 WorkBuffer;
Bytes read_buffer;
