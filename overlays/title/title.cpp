extern "C" void* MakeTitle() { return nullptr; }
